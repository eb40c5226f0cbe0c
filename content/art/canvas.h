#pragma once

#include "art/colour.h"
#include "art/path.h"
#include "writers/dds_writer.h"

#include <cstdint>
#include <functional>
#include <vector>

// A solid colour, or a function of the position in the canvas's units.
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

// A halftone: where two colours meet, the first grows out of the second as printed dots. `share` is how much
// of the first colour each position gets.
Paint Halftone(Colour first, Colour second, float spacing, std::function<float(float, float)> share);

// An image to draw on, transparent at first. Shapes are anti-aliased. One unit is `scale` pixels, so the same
// drawing works at any size.
class Canvas
{
public:
    // The coordinates start at the top left corner, or at `origin`, in units from there.
    Canvas(int width, int height, float scale = 1.0f, Vector2 origin = {});

    void Fill(const Path& path, const Paint& paint, float opacity = 1.0f);
    void FillAll(const Paint& paint, float opacity = 1.0f);
    void Stroke(const Path& path, float width, const Paint& paint, float opacity = 1.0f);
    void StrokeOpen(const Path& path, float width, const Paint& paint, float opacity = 1.0f);
    // Draws another image of the same size on top.
    void Draw(const Canvas& layer, float opacity = 1.0f);
    // The same, flipped horizontally.
    void DrawMirrored(const Canvas& layer);
    // Copies the other image's pixels, alpha included.
    void Paste(const Canvas& other, int left, int top);
    // Erases everything outside the path.
    void Cut(const Path& path);
    void Blur(float radius);
    // Makes the image glow: it keeps its colours, but hides only this much of the background.
    void Shine(float cover);
    // Changes every pixel, given its position in units.
    void Adjust(const std::function<Colour(Colour, float x, float y)>& change);

    // An empty canvas with the same size and coordinates.
    Canvas Blank() const { return Canvas(width_, height_, scale_, origin_); }

    float Left() const { return -origin_.x; }
    float Right() const { return Left() + UnitsWide(); }
    float UnitsWide() const { return static_cast<float>(width_) / scale_; }
    float UnitsHigh() const { return static_cast<float>(height_) / scale_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    Colour Pixel(int x, int y) const;
    void SetPixel(int x, int y, const Colour& colour);

    // ARGB, top row first. Transparent pixels take their neighbours' colour, or texture filtering would show
    // dark fringes.
    std::vector<uint32_t> ToArgb() const;
    // With premultiplied alpha, for additive blending.
    std::vector<uint32_t> ToPremultipliedArgb() const;

private:
    struct Premultiplied
    {
        float r = 0.0f, g = 0.0f, b = 0.0f, a = 0.0f;
    };

    // Draws a colour over a pixel.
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
// Compressed for the graphics card. Images with alpha need Dxt5.
Bytes ToDds(const Canvas& canvas, DdsFormat format = DdsFormat::Dxt1);
