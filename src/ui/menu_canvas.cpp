#include "ui/menu_canvas.h"

#include "render/render_device.h"

#include <algorithm>
#include <cmath>

void MenuCanvas::FillQuad(const std::array<Vector2, 4>& corners, uint32_t colour)
{
    SetMaterial(&plain_);
    const auto vertex = [&](const Vector2& corner)
    {
        return SpriteVertex{std::floor(Across(corner.x) * unit.x + 0.5f),
                            std::floor(corner.y * unit.y + 0.5f),
                            1.0f,
                            colour,
                            0.0f,
                            0.0f};
    };
    GetRenderDevice()->AddQuad(
        {vertex(corners[0]), vertex(corners[1]), vertex(corners[2]), vertex(corners[3])});
}

void MenuCanvas::Fill(float x, float y, float wide, float high, uint32_t colour)
{
    FillQuad({{{x, y}, {x + wide, y}, {x + wide, y + high}, {x, y + high}}}, colour);
}

void MenuCanvas::FillBar(const Vector2& place, const Vector2& size, float share, uint32_t back,
                         uint32_t front)
{
    Fill(place.x, place.y, size.x, size.y, back);
    if (share > 0.0f)
        Fill(place.x, place.y, size.x * std::min(share, 1.0f), size.y, front);
}

void MenuCanvas::DrawPicture(const SpriteSheet* picture, const Vector2& middle, float opacity)
{
    const SpriteSheet& drawn = Use(picture);
    const SpriteSheet::Frame& frame = drawn.Current();
    drawn.Draw(Across(middle.x) - frame.width / 2, middle.y - frame.height / 2, opacity);
}
