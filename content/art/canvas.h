#pragma once

#include "art/colour.h"
#include "art/path.h"
#include "writers/dds_writer.h"

#include <cstdint>
#include <functional>
#include <vector>

// A colour for every place: solid, or a function of the place in the canvas's units.
class Paint
{
public:
    Paint(const Colour& colour) : colour_(colour) {}
    template <typename Function>
    requires std::is_invocable_r_v<Colour, Function, float, float> Paint(Function function)
        : function_(std::move(function))
    {
    }

    bool IsSolid() const { return !function_; }
    Colour At(float x, float y) const { return function_ ? function_(x, y) : colour_; }

private:
    Colour colour_;
    std::function<Colour(float, float)> function_;
};

Paint LinearGradient(Vector2 from, Colour first, Vector2 to, Colour last);
Paint RadialGradient(Vector2 centre, float radius, Colour inner, Colour outer);

// Where two colours meet, the first grows out of the second as dots of a printed
// screen: `share` says how much of the first each place gets.
Paint Halftone(Colour first, Colour second, float spacing, std::function<float(float, float)> share);

// A picture in the making, transparent at first. Shapes have smooth edges. One unit is
// `scale` pixels, so that the same drawing serves any size.
class Canvas
{
public:
    // The origin lies at the top left, or where `origin` says, in units from there.
    Canvas(int width, int height, float scale = 1.0f, Vector2 origin = {});

    void Fill(const Path& path, const Paint& paint, float opacity = 1.0f);
    void FillAll(const Paint& paint, float opacity = 1.0f);
    void Stroke(const Path& path, float width, const Paint& paint, float opacity = 1.0f);
    void StrokeOpen(const Path& path, float width, const Paint& paint, float opacity = 1.0f);
    // Lays the other picture, of the same size, over this one.
    void Draw(const Canvas& layer, float opacity = 1.0f);
    // The same, with left and right exchanged.
    void DrawMirrored(const Canvas& layer);
    // Replaces what lies there by the other picture's pixels.
    void Paste(const Canvas& other, int left, int top);
    // Keeps only what lies inside the path.
    void Cut(const Path& path);
    void Blur(float radius);
    // Makes everything shine: its colours stay, but it covers only this much of what lies behind.
    void Shine(float cover);
    // Changes every pixel, given its place in units.
    void Adjust(const std::function<Colour(Colour, float x, float y)>& change);

    // An empty one of the same kind.
    Canvas Blank() const { return Canvas(width_, height_, scale_, origin_); }

    float Left() const { return -origin_.x; }
    float Right() const { return Left() + UnitsWide(); }
    float UnitsWide() const { return static_cast<float>(width_) / scale_; }
    float UnitsHigh() const { return static_cast<float>(height_) / scale_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    Colour Pixel(int x, int y) const;
    void SetPixel(int x, int y, const Colour& colour);

    // ARGB words, top row first. Invisible pixels take their neighbours' colour, so that
    // no dark seam shows where the game smooths the edge of a texture.
    std::vector<uint32_t> ToArgb() const;
    // With colours already multiplied by the opacity: what the game only adds up.
    std::vector<uint32_t> ToPremultipliedArgb() const;

private:
    struct Premultiplied
    {
        float r = 0.0f, g = 0.0f, b = 0.0f, a = 0.0f;
    };

    // Lays a colour over a pixel.
    static void Blend(Premultiplied& pixel, const Colour& colour, float coverage)
    {
        const float a = colour.a * coverage, left = 1.0f - a;
        pixel = {colour.r * a + pixel.r * left, colour.g * a + pixel.g * left, colour.b * a + pixel.b * left,
                 a + pixel.a * left};
    }
    Vector2 Place(int x, int y) const
    {
        return {(static_cast<float>(x) + 0.5f) / scale_ - origin_.x,
                (static_cast<float>(y) + 0.5f) / scale_ - origin_.y};
    }
    Colour PaintAt(const Paint& paint, int x, int y) const
    {
        const Vector2 place = paint.IsSolid() ? Vector2{} : Place(x, y);
        return paint.At(place.x, place.y);
    }
    void BlurLines(size_t count, size_t length, size_t next, size_t nextLine, int reach);

    int width_, height_;
    float scale_;
    Vector2 origin_;
    std::vector<Premultiplied> pixels_;
};

Bytes ToTga(const Canvas& canvas);
// Smaller, and ready for the graphics card. What has an alpha needs Dxt5.
Bytes ToDds(const Canvas& canvas, DdsFormat format = DdsFormat::Dxt1);
