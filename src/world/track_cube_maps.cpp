// Builds the cube maps that cars and water reflect, from six textures of the sky and the sun.
#include "app/loading_progress.h"
#include "core/fatal_error.h"
#include "core/mersenne_twister.h"
#include "render/image.h"
#include "render/render_device.h"
#include "render/texture.h"
#include "world/track_look.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kEdge = 128;

struct Face
{
    const char* ending;
    // Centre of the face, and the directions of its columns and rows.
    Vector3 middle, right, down;
};
constexpr Face kFaces[] = {
    {"_rt.tga", {1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {"_lf.tga", {-1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
    {"_up.tga", {0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {"_dn.tga", {0, -1, 0}, {1, 0, 0}, {0, 0, -1}},
    {"_ft.tga", {0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {"_bk.tga", {0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
};

uint32_t ToByte(float share)
{
    return static_cast<uint32_t>(std::lrint(std::clamp(share, 0.0f, 1.0f) * 255.0f));
}

// Sets each texel to colourOf(oldTexel, direction).
template <typename ColourOf>
void Fill(std::vector<uint32_t>& texels, int edge, const Face& face, ColourOf colourOf)
{
    for (int row = 0; row < edge; ++row)
        for (int column = 0; column < edge; ++column)
        {
            const auto along = [edge](int i)
            { return (static_cast<float>(i) + 0.5f) * 2.0f / static_cast<float>(edge) - 1.0f; };
            const Vector3 direction =
                Normalized(face.middle + face.right * along(column) + face.down * along(row));
            uint32_t& texel = texels[static_cast<size_t>(row) * edge + column];
            texel = colourOf(texel, direction);
        }
}
} // namespace

void TrackLook::BuildCubeMaps(const std::string& reflection, LoadingProgress* progress)
{
    RenderDevice& device = *GetRenderDevice();
    int edge = kEdge, height = kEdge;
    device.FitTextureSize(edge, height, 0, 0);
    for (TextureRef& map : cubeMaps)
        map = device.CreateCubeTexture(nullptr, edge, 1, FORMAT_A8R8G8B8);
    const Vector3 toSun = -sunBasis.Row(2);
    const PixelRect whole{0, 0, edge, edge};
    // Its own generator: water looks the same each time, and the race's random numbers are not affected.
    MersenneTwister random;
    random.Seed(1);
    for (int i = 0; i < 6; ++i)
    {
        const Face& face = kFaces[i];
        const std::string path = "data/tracks/shared/cubemaps/" + reflection + face.ending;
        Image image;
        if (!image.LoadTGA(path))
            FatalError("%s: expected a TGA image", path.c_str());
        image.Resize(edge, edge, FORMAT_A8R8G8B8);
        std::vector<uint32_t> texels = image.ToARGB32();
        const auto load = [&](int map) {
            cubeMaps[map]->LoadLevelFromMemory(i, 0, nullptr, texels.data(), FORMAT_A8R8G8B8, edge * 4,
                                               whole);
        };

        // The sun is a highlight in the alpha channel, which drops to half at 12 degrees.
        Fill(texels, edge, face,
             [&](uint32_t colour, const Vector3& d)
             { return (colour & 0xFFFFFF) | ToByte(std::pow(std::max(0.0f, Dot(d, toSun)), 32.0f)) << 24; });
        load(0);
        Fill(texels, edge, face,
             [&](uint32_t, const Vector3& d) { return ToByte(Dot(d, toSun)) * 0x01010101u; });
        load(1);
        Fill(texels, edge, face,
             [&](uint32_t, const Vector3& d)
             { return WaterColorForDirection(d, sky, waterColours, toSun, random); });
        load(2);
        if (progress)
            progress->Advance(0.0f);
    }
}
