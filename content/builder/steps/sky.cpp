#include "art/sky.h"
#include "art/canvas.h"
#include "builder/data_set.h"
#include "writers/dds_writer.h"

#include <cstdio>
#include <functional>
#include <numbers>
#include <thread>
#include <utility>

namespace
{
using Look = Colour (*)(const Daylight& day, const Vector3& direction);
using Made = std::vector<std::pair<std::string, Bytes>>; // files

// Calls `direction` with the place on the face, -1 to 1 from left to right and from top to
// bottom, and paints what lies there. Four looks for each pixel make the edges smooth.
Canvas Face(const Daylight& day, int width, int height,
            const std::function<Vector3(float x, float y)>& direction, Look look = sky::At)
{
    constexpr int kLooks = 2;
    Canvas canvas(width, height);
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
        {
            Colour sum{0, 0, 0, 1};
            for (int i = 0; i < kLooks * kLooks; ++i)
            {
                const float x =
                    (static_cast<float>(column) + (static_cast<float>(i % kLooks) + 0.5f) / kLooks) * 2;
                const float y =
                    (static_cast<float>(row) + (static_cast<float>(i / kLooks) + 0.5f) / kLooks) * 2;
                const Colour seen = look(
                    day, direction(x / static_cast<float>(width) - 1, y / static_cast<float>(height) - 1));
                sum = {sum.r + seen.r, sum.g + seen.g, sum.b + seen.b, 1};
            }
            constexpr float kShare = 1.0f / (kLooks * kLooks);
            canvas.SetPixel(column, row, {sum.r * kShare, sum.g * kShare, sum.b * kShare, 1});
        }
    return canvas;
}

// The game draws the box's faces a little smaller than their pictures.
constexpr float kMargin = 1.0f / 512.0f;
constexpr float kStretch = 1.0f / (1.0f - 2 * kMargin);

void AddBox(Made& files, const Daylight& day)
{
    const auto add = [&](const char* face, int height, const std::function<Vector3(float, float)>& direction)
    {
        files.emplace_back("data/global/skybox/" + std::string(day.name) + "_" + face + ".tga",
                           ToTga(Face(day, 1024, height, direction, sky::Air)));
    };
    // The side faces begin at the horizon and are half as high as wide.
    const auto up = [](float y) { return (1 - (y * 0.5f + 0.5f - 2 * kMargin) / (1 - 2 * kMargin)); };
    add("f", 512, [&](float x, float y) { return Vector3{x * kStretch, up(y), 1}; });
    add("b", 512, [&](float x, float y) { return Vector3{-x * kStretch, up(y), -1}; });
    add("r", 512, [&](float x, float y) { return Vector3{1, up(y), -x * kStretch}; });
    add("l", 512, [&](float x, float y) { return Vector3{-1, up(y), x * kStretch}; });
    add("u", 1024, [&](float x, float y) { return Vector3{x * kStretch, 1, y * kStretch}; });
}

// Hills all around, a quarter of them in each quarter of the picture. The game draws it on a ring, as the
// database has it: HorizonRadius, HorizonHeight and HorizonBase.
void AddHorizon(Made& files, const Daylight& day)
{
    constexpr int kSide = 2048, kBand = kSide / 4, kLooks = 3;
    constexpr float kRadius = 12500, kHeight = 3300, kBase = -1400;
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    Canvas canvas(kSide, kSide);
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const auto within = [](int pixel, int size)
            { return (static_cast<float>(pixel) + 0.5f) / static_cast<float>(size); };
            // The ring leaves out a margin of each band, as the sky's box does.
            const float u = (within(column, kSide) - kMargin) * kStretch;
            const float v = (within(row % kBand, kBand) - 4 * kMargin) / (1 - 8 * kMargin);
            const float angle = (static_cast<float>(row / kBand) + u) * kTurn / 4;
            const float azimuth = std::atan2(std::cos(angle), std::sin(angle)) / kTurn + 0.5f;
            Colour sum{0, 0, 0, 0};
            for (int i = 0; i < kLooks; ++i)
            {
                const float part = (static_cast<float>(i) - 1) / (kLooks * kBand);
                const Colour seen = sky::Land(day, azimuth, (kBase + (1 - v - part) * kHeight) / kRadius);
                sum = {sum.r + seen.r, sum.g + seen.g, sum.b + seen.b, sum.a + seen.a};
            }
            canvas.SetPixel(column, row, {sum.r / kLooks, sum.g / kLooks, sum.b / kLooks, sum.a / kLooks});
        }
    files.emplace_back("data/Tracks/Forest/textures/hills_" + std::string(day.name) + ".dds",
                       WriteDds(kSide, kSide, {canvas.ToArgb()}, DdsFormat::Dxt5));
}

void AddReflection(Made& files, const Daylight& day)
{
    const struct
    {
        const char* name;
        Vector3 (*direction)(float x, float y);
    } faces[] = {
        {"rt",
         [](float x, float y) {
             return Vector3{1, -y, -x};
         }},
        {"lf",
         [](float x, float y) {
             return Vector3{-1, -y, x};
         }},
        {"up",
         [](float x, float y) {
             return Vector3{x, 1, y};
         }},
        {"dn",
         [](float x, float y) {
             return Vector3{x, -1, -y};
         }},
        {"ft",
         [](float x, float y) {
             return Vector3{x, -y, 1};
         }},
        {"bk",
         [](float x, float y) {
             return Vector3{-x, -y, -1};
         }},
    };
    for (const auto& face : faces)
        files.emplace_back("data/tracks/shared/cubemaps/" + std::string(day.name) + "_" + face.name + ".tga",
                           ToTga(Face(day, 128, 128, face.direction)));
}

// The colours that shade the undersides of things, from overhead to the horizon.
void AddAtmosphere(Made& files, const Daylight& day)
{
    constexpr int kColours = 32;
    std::string script = "SkyDome_Ambient = 0.6\nSkyGradient = {\n";
    for (int i = 0; i < kColours; ++i)
    {
        const Colour colour = sky::Gradient(day, 1.0f - static_cast<float>(i) / (kColours - 1));
        char line[64];
        std::snprintf(line, sizeof line, "  { %.3f, %.3f, %.3f },\n", colour.r, colour.g, colour.b);
        script += line;
    }
    // The game takes the evening's where a weather names none.
    const std::string name = &day == &days::kEvening ? "Default" : day.name;
    files.emplace_back("data/global/atmosphere/" + name + ".ini", ToBytes(script + "}\n"));
}
} // namespace

void MakeFiles(DataSet& files)
{
    const auto days = days::All();
    std::vector<Made> made(days.size());
    {
        std::vector<std::jthread> threads;
        for (size_t i = 0; i < days.size(); ++i)
            threads.emplace_back(
                [&, i]
                {
                    AddBox(made[i], *days[i]);
                    AddHorizon(made[i], *days[i]);
                    AddReflection(made[i], *days[i]);
                    AddAtmosphere(made[i], *days[i]);
                });
    }
    for (Made& day : made)
        for (auto& [path, bytes] : day)
            files.Add(path, std::move(bytes));
}
