#include "art/tile.h"

#include "art/noise.h"

float Seamless(float x, float y, int bumps, int octaves, uint32_t seed)
{
    const float scale = static_cast<float>(bumps) / kTileSide;
    return Clouds(x * scale, y * scale, octaves, bumps, seed);
}

void FillRepeated(Canvas& canvas, const Path& path, const Colour& colour, float opacity)
{
    for (const float dx : {-1.0f, 0.0f, 1.0f})
        for (const float dy : {-1.0f, 0.0f, 1.0f})
            canvas.Fill(path.Moved(dx * kTileSide, dy * kTileSide), colour, opacity);
}
