#include "art/sky.h"
#include "art/at_once.h"
#include "art/canvas.h"
#include "builder/data_set.h"
#include "writers/script_text.h"

#include <array>
#include <functional>
#include <numbers>

namespace
{
// One image for each time of day.
using Pictures = std::vector<Canvas>;

Pictures Blank(int width, int height)
{
    Pictures pictures;
    while (pictures.size() < days::All().size())
        pictures.emplace_back(width, height);
    return pictures;
}

void AddTga(DataSet& files, const std::string& folder, const Pictures& pictures, const char* face)
{
    for (size_t i = 0; i < pictures.size(); ++i)
        files.Add(folder + days::All()[i]->name + "_" + face + ".tga", ToTga(pictures[i]));
}

// The direction of a point on a face of a cube; x and y run from -1 to 1, right and down.
using Face = std::function<Vector3(float x, float y)>;

// 2 x 2 samples per pixel, for smooth edges.
constexpr int kLooksAcross = 2;
using Looks = std::array<Vector3, kLooksAcross * kLooksAcross>;

Looks LooksAt(const Face& face, const Canvas& canvas, int column, int row)
{
    const auto place = [](int pixel, size_t look, int size)
    {
        const float inPixel = (static_cast<float>(look) + 0.5f) / kLooksAcross;
        return (static_cast<float>(pixel) + inPixel) * 2 / static_cast<float>(size) - 1;
    };
    Looks looks;
    for (size_t i = 0; i < looks.size(); ++i)
        looks[i] = Normalized(face(place(column, i % kLooksAcross, canvas.Width()),
                                   place(row, i / kLooksAcross, canvas.Height())));
    return looks;
}

// The mean colour of all samples, which `colour` gets by number.
template <typename Function> Colour MeanOf(size_t looks, Function colour)
{
    Colour sum{0, 0, 0, 0};
    for (size_t i = 0; i < looks; ++i)
    {
        const Colour seen = colour(i);
        sum = {sum.r + seen.r, sum.g + seen.g, sum.b + seen.b, sum.a + seen.a};
    }
    const auto count = static_cast<float>(looks);
    return {sum.r / count, sum.g / count, sum.b / count, sum.a / count};
}

// The game draws the faces slightly smaller than their textures.
constexpr float kMargin = 1.0f / 512.0f;
constexpr float kStretch = 1.0f / (1.0f - 2 * kMargin);

void AddAir(DataSet& files, const char* name, int width, int height, const Face& face)
{
    std::vector<sky::Air> airs;
    for (const Daylight* day : days::All())
        airs.emplace_back(*day);
    Pictures pictures = Blank(width, height);
    ForAllAtOnce(height,
                 [&](int row)
                 {
                     for (int column = 0; column < width; ++column)
                     {
                         const Looks looks = LooksAt(face, pictures[0], column, row);
                         std::array<float, looks.size()> clouds;
                         std::ranges::transform(looks, clouds.begin(), sky::CloudsAt);
                         for (size_t day = 0; day < airs.size(); ++day)
                             pictures[day].SetPixel(column, row,
                                                    MeanOf(looks.size(), [&](size_t i)
                                                           { return airs[day].At(looks[i], clouds[i]); }));
                     }
                 });
    AddTga(files, "data/global/skybox/", pictures, name);
}

void AddBox(DataSet& files)
{
    // The side faces start at the horizon and are half as high as they are wide.
    const auto up = [](float y) { return (1 - (y * 0.5f + 0.5f - 2 * kMargin) / (1 - 2 * kMargin)); };
    AddAir(files, "f", 1024, 512, [&](float x, float y) { return Vector3{x * kStretch, up(y), 1}; });
    AddAir(files, "b", 1024, 512, [&](float x, float y) { return Vector3{-x * kStretch, up(y), -1}; });
    AddAir(files, "r", 1024, 512, [&](float x, float y) { return Vector3{1, up(y), -x * kStretch}; });
    AddAir(files, "l", 1024, 512, [&](float x, float y) { return Vector3{-1, up(y), x * kStretch}; });
    AddAir(files, "u", 1024, 1024, [&](float x, float y) { return Vector3{x * kStretch, 1, y * kStretch}; });
}

// The ring of hills, a quarter of it in each quarter of the texture. Its shape is in the database:
// HorizonRadius, HorizonHeight and HorizonBase.
constexpr int kHorizonSide = 2048, kHorizonBand = kHorizonSide / 4;

std::vector<sky::Skyline> Skylines(int band)
{
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    std::vector<sky::Skyline> skylines;
    for (int column = 0; column < kHorizonSide; ++column)
    {
        // The ring leaves a margin on each strip, like the sky box on its faces.
        const float u = ((static_cast<float>(column) + 0.5f) / kHorizonSide - kMargin) * kStretch;
        const float angle = (static_cast<float>(band) + u) * kTurn / 4;
        skylines.emplace_back(std::atan2(std::cos(angle), std::sin(angle)) / kTurn + 0.5f);
    }
    return skylines;
}

void AddHorizon(DataSet& files)
{
    constexpr size_t kLooks = 3; // samples per pixel, one above the other
    constexpr float kRadius = 12500, kHeight = 3300, kBase = -1400;
    Pictures pictures = Blank(kHorizonSide, kHorizonSide);
    const std::array skylines{Skylines(0), Skylines(1), Skylines(2), Skylines(3)};
    const auto paint = [&](int row)
    {
        const float v = ((static_cast<float>(row % kHorizonBand) + 0.5f) / kHorizonBand - 4 * kMargin) /
                        (1 - 8 * kMargin);
        std::array<float, kLooks> slopes; // from top to bottom
        for (size_t i = 0; i < kLooks; ++i)
        {
            const float part = (static_cast<float>(i) - 1) / (kLooks * kHorizonBand);
            slopes[i] = (kBase + (1 - v - part) * kHeight) / kRadius;
        }
        for (int column = 0; column < kHorizonSide; ++column)
        {
            const sky::Skyline& skyline = skylines[row / kHorizonBand][column];
            if (slopes.back() > skyline.Highest())
                continue;
            const std::array hills{sky::Land(skyline, slopes[0]), sky::Land(skyline, slopes[1]),
                                   sky::Land(skyline, slopes[2])};
            for (size_t day = 0; day < pictures.size(); ++day)
                pictures[day].SetPixel(
                    column, row, MeanOf(kLooks, [&](size_t i) { return hills[i].At(*days::All()[day]); }));
        }
    };
    ForAllAtOnce(kHorizonSide, paint);

    std::vector<Bytes> textures(pictures.size());
    ForAllAtOnce(static_cast<int>(pictures.size()),
                 [&](int day) { textures[day] = ToDds(pictures[day], DdsFormat::Dxt5); });
    for (size_t day = 0; day < textures.size(); ++day)
        files.Add("data/Tracks/Forest/textures/hills_" + std::string(days::All()[day]->name) + ".dds",
                  std::move(textures[day]));
}

void AddReflection(DataSet& files)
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
    constexpr int kSide = 128;
    for (const auto& face : faces)
    {
        Pictures pictures = Blank(kSide, kSide);
        const auto paint = [&](int row)
        {
            for (int column = 0; column < kSide; ++column)
            {
                const Looks looks = LooksAt(face.direction, pictures[0], column, row);
                for (size_t day = 0; day < pictures.size(); ++day)
                    pictures[day].SetPixel(
                        column, row,
                        MeanOf(looks.size(), [&](size_t i) { return sky::At(*days::All()[day], looks[i]); }));
            }
        };
        ForAllAtOnce(kSide, paint);
        AddTga(files, "data/tracks/shared/cubemaps/", pictures, face.name);
    }
}

// Colours for shading objects from below, from overhead to the horizon.
void AddAtmosphere(DataSet& files, const Daylight& day)
{
    constexpr int kColours = 32;
    std::string script = "SkyDome_Ambient = 0.6\nSkyGradient = {\n";
    for (int i = 0; i < kColours; ++i)
    {
        const Colour colour = sky::Gradient(day, 1.0f - static_cast<float>(i) / (kColours - 1));
        script += "  " + ScriptText({colour.r, colour.g, colour.b}) + ",\n";
    }
    // The game uses "Default" for weathers that do not name a file.
    const std::string name = &day == &days::kEvening ? "Default" : day.name;
    files.Add("data/global/atmosphere/" + name + ".ini", ToBytes(script + "}\n"));
}
} // namespace

void MakeFiles(DataSet& files)
{
    AddBox(files);
    AddHorizon(files);
    AddReflection(files);
    for (const Daylight* day : days::All())
        AddAtmosphere(files, *day);
}
