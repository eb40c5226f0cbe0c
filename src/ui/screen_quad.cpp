#include "ui/screen_quad.h"

#include "render/render_device.h"

#include <cmath>

void AddScreenQuad(const QuadCorners& corners, const Vector2& unit, const QuadColours& colours,
                   const PicturePart& part)
{
    const auto vertex = [&](int i, float u, float v)
    {
        const float x = std::floor(corners[i].x * unit.x + 0.5f),
                    y = std::floor(corners[i].y * unit.y + 0.5f);
        return SpriteVertex{x, y, 1.0f, colours[i], part.u + u * part.width, part.v + v * part.height};
    };
    GetRenderDevice()->AddQuad({vertex(0, 0, 0), vertex(1, 1, 0), vertex(2, 1, 1), vertex(3, 0, 1)});
}
