#include "render/sprite_sheet.h"

#include "render/render_device.h"
#include "render/screen.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kPi = 3.1415927f;
constexpr uint32_t kWhite = 0xFFFFFFFF;

void AddSprite(const SpriteRect& sprite)
{
    RenderDevice& device = *GetRenderDevice();
    const bool visible = sprite.x0 <= static_cast<float>(device.screenWidth) &&
                         sprite.y0 <= static_cast<float>(device.screenHeight) && sprite.x1 >= 0.0f &&
                         sprite.y1 >= 0.0f;
    if (visible)
        device.AddSprite(sprite);
}

void DrawFrame(const SpriteSheet::Frame& frame, float x, float y, uint32_t colour)
{
    const Vector2 scale = ScreenScale();
    AddSprite({x * scale.x, y * scale.y, (x + frame.width) * scale.x, (y + frame.height) * scale.y, frame.u0,
               frame.v0, frame.u1, frame.v1, colour});
}

using Polygon = std::vector<Vector2>;

float CrossOf(const Vector2& a, const Vector2& b)
{
    return a.x * b.y - a.y * b.x;
}

// The part of a convex polygon that is clockwise of the ray from the pivot.
Polygon ClipToSide(const Polygon& polygon, const Vector2& pivot, const Vector2& ray)
{
    const auto side = [&](const Vector2& p) { return CrossOf(ray, {p.x - pivot.x, p.y - pivot.y}); };
    Polygon clipped;
    for (size_t i = 0; i < polygon.size(); ++i)
    {
        const Vector2 &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const float a = side(from), b = side(to);
        if (a >= 0.0f)
            clipped.push_back(from);
        if ((a < 0.0f) != (b < 0.0f))
        {
            const float share = a / (a - b);
            clipped.push_back({from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share});
        }
    }
    return clipped;
}
} // namespace

void SpriteSheet::Draw(float x, float y, float alpha, float scale, Colour colour) const
{
    Frame scaled = Current();
    scaled.width *= scale;
    scaled.height *= scale;
    DrawFrame(scaled, x, y, WithAlpha(colour.value_or(kWhite), alpha));
}

void SpriteSheet::DrawPart(Range u, Range v, float x, float y, float alpha, float scale) const
{
    const Frame& whole = Current();
    const float du = whole.u1 - whole.u0, dv = whole.v1 - whole.v0;
    DrawFrame({whole.width * (u.to - u.from) * scale, whole.height * (v.to - v.from) * scale,
               whole.u0 + u.from * du, whole.v0 + v.from * dv, whole.u0 + u.to * du, whole.v0 + v.to * dv},
              x, y, WithAlpha(kWhite, alpha));
}

void SpriteSheet::DrawScaled(Colour colour, float x, float y, float width, float height) const
{
    const Frame& f = Current();
    AddSprite({x, y, x + width, y + height, f.u0, f.v0, f.u1, f.v1, colour.value_or(0xFFFFFFFF)});
}

void SpriteSheet::DrawFaded(float x, float y, float alpha) const
{
    const Vector2 scale = ScreenScale();
    DrawScaled(WithAlpha(kWhite, alpha), x, y, Current().width * scale.x, Current().height * scale.y);
}

void SpriteSheet::DrawRotated(Colour colour, const Vector2& pivot, float x, float y, float angle, float alpha,
                              float scale) const
{
    const Frame& f = Current();
    const Vector2 screen = ScreenScale();
    const uint32_t drawn = WithAlpha(colour.value_or(kWhite), alpha);
    const float c = std::cos(angle), s = std::sin(angle);
    const auto corner = [&](float u, float v)
    {
        const float dx = f.width * scale * (u - pivot.x), dy = f.height * scale * (v - pivot.y);
        return SpriteVertex{(x + dx * c - dy * s) * screen.x, (y + dx * s + dy * c) * screen.y, 1.0f, drawn,
                            f.u0 + u * (f.u1 - f.u0),         f.v0 + v * (f.v1 - f.v0)};
    };
    GetRenderDevice()->AddQuad({corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)});
}

void SpriteSheet::DrawClipped(float x, float y, float startAngle, float sweep, const Vector2& pivot,
                              float alpha, float scale) const
{
    const Frame& f = Current();
    const Vector2 screen = ScreenScale();
    const float width = f.width * screen.x * scale, height = f.height * screen.y * scale;
    const Vector2 centre{width * pivot.x, height * pivot.y};
    const float left = x * screen.x - centre.x, top = y * screen.y - centre.y;
    const uint32_t colour = WithAlpha(kWhite, alpha);

    const auto drawFan = [&](const Polygon& polygon)
    {
        const auto vertex = [&](size_t i)
        {
            const Vector2& p = polygon[i];
            return SpriteVertex{left + p.x,
                                top + p.y,
                                1.0f,
                                colour,
                                f.u0 + p.x / width * (f.u1 - f.u0),
                                f.v0 + p.y / height * (f.v1 - f.v0)};
        };
        for (size_t i = 1; i + 1 < polygon.size(); ++i)
            GetRenderDevice()->AddQuad({vertex(0), vertex(i), vertex(i + 1), vertex(i + 1)});
    };

    if (sweep < 0.0f)
    {
        startAngle += sweep;
        sweep = -sweep;
    }
    const Polygon whole{{0.0f, 0.0f}, {width, 0.0f}, {width, height}, {0.0f, height}};
    if (sweep >= 2.0f * kPi)
        return drawFan(whole);
    // A sector of up to half a turn is the area after its first ray and before its second.
    for (float angle = startAngle + kPi; sweep > 0.0f; angle += kPi, sweep -= kPi)
    {
        const float end = angle + std::min(sweep, kPi);
        // Rays must be stretched with the image on a wide screen, or a gauge would miss its marks.
        const auto ray = [&](float a) { return Vector2{std::cos(a) * screen.x, std::sin(a) * screen.y}; };
        const Vector2 last = ray(end);
        const Polygon half = ClipToSide(whole, centre, ray(angle));
        drawFan(ClipToSide(half, centre, {-last.x, -last.y}));
    }
}
