// Particles for the HUD: torn pieces of its plates, sparks and nitro flares.
#include "art/noise.h"
#include "art/style.h"
#include "builder/sheet_packer.h"

#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

Path TornPiece(uint32_t seed)
{
    Path path;
    constexpr int kCorners = 7;
    for (int i = 0; i < kCorners; ++i)
    {
        const float angle = 2 * kPi * static_cast<float>(i) / kCorners,
                    reach = 0.6f + 0.4f * RandomAt(i, 0, seed);
        const Vector2 corner{6 + std::cos(angle) * 5 * reach, 5 + std::sin(angle) * 4 * reach};
        i == 0 ? path.MoveTo(corner) : path.LineTo(corner);
    }
    return path;
}

void Flare(Canvas& canvas, float radius, const Colour& colour)
{
    const Vector2 middle{8, 8};
    canvas.Fill(Circle(middle, radius), RadialGradient(middle, radius, colour, colour.WithAlpha(0)));
    canvas.Fill(Circle(middle, radius * 0.35f), Hex(0xffffff), 0.8f);
    canvas.Blur(0.5f);
}

void Spark(Canvas& canvas, const Colour& colour, float width)
{
    canvas.Fill(Ellipse({6, 6}, 5.5f, width), colour);
    canvas.Blur(0.4f);
    canvas.Fill(Ellipse({6, 6}, 3.5f, width * 0.5f), Hex(0xffffff));
}
} // namespace

void MakeFiles(DataSet& files)
{
    SheetPacker sheet("HUD_particles_2d", 108, 20, 3);
    const Colour colours[] = {style::kSignal, style::kSun, style::kPaper};
    for (int i = 0; i < 3; ++i)
        sheet.Add("impact_piece" + std::to_string(i + 1), 12, 10,
                  [&](Canvas& canvas)
                  {
                      const Path piece = TornPiece(static_cast<uint32_t>(i) + 5);
                      canvas.Stroke(piece, 1.6f, style::kInk);
                      canvas.Fill(piece, colours[i]);
                  });
    sheet.Add("nitro_flare_1", 16, 16, [](Canvas& canvas) { Flare(canvas, 7.5f, style::kDrivers[1]); });
    sheet.Add("nitro_flare_2", 16, 16, [](Canvas& canvas) { Flare(canvas, 6, style::kLagoon); });
    sheet.Add("impact_spark1", 12, 12, [](Canvas& canvas) { Spark(canvas, style::kSun, 2.4f); });
    sheet.Add("impact_spark2", 12, 12, [](Canvas& canvas) { Spark(canvas, style::kSignal, 1.6f); });
    sheet.Save(files, "data/global/particles");
}
