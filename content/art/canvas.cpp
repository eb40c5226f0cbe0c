#include "art/canvas.h"

#include "art/coverage.h"
#include "art/noise.h"
#include "writers/tga_writer.h"

#include <cmath>
#include <cstddef>

Paint LinearGradient(Vector2 from, Colour first, Vector2 to, Colour last)
{
    const Vector2 along{to.x - from.x, to.y - from.y};
    const float lengthSq = along.x * along.x + along.y * along.y;
    return [=](float x, float y)
    {
        const float t = ((x - from.x) * along.x + (y - from.y) * along.y) / lengthSq;
        return Mix(first, last, std::clamp(t, 0.0f, 1.0f));
    };
}

Paint RadialGradient(Vector2 centre, float radius, Colour inner, Colour outer)
{
    return [=](float x, float y)
    { return Mix(inner, outer, std::min(std::hypot(x - centre.x, y - centre.y) / radius, 1.0f)); };
}

Paint Halftone(Colour first, Colour second, float spacing, std::function<float(float, float)> share)
{
    return [=](float x, float y)
    {
        // A halftone screen at 45 degrees: the distance from the centre of the nearest dot.
        const float u = (x + y) / spacing, v = (x - y) / spacing;
        const float du = u - std::round(u), dv = v - std::round(v);
        const float distance = std::sqrt(du * du + dv * dv);
        // The radius at which a dot covers `share` of its cell; above 1/2 the dots merge.
        const float radius = std::sqrt(std::clamp(share(x, y), 0.0f, 1.0f) * 0.55f);
        return Mix(first, second, Smooth(radius - 0.12f, radius + 0.12f, distance + (radius == 0.0f)));
    };
}

Canvas::Canvas(int width, int height, float scale, Vector2 origin)
    : width_(width), height_(height), scale_(scale), origin_(origin),
      pixels_(static_cast<size_t>(width) * height)
{
}

void Canvas::Fill(const Path& path, const Paint& paint, float opacity)
{
    ForEachCoveredRow(path.Moved(origin_.x, origin_.y), scale_, width_, height_,
                      [&](int row, int column, const std::vector<float>& shares)
                      {
                          Premultiplied* pixel = &pixels_[static_cast<size_t>(row) * width_ + column];
                          for (const float share : shares)
                          {
                              if (share > 0.0f)
                                  Blend(*pixel, PaintAt(paint, column, row), std::min(share, 1.0f) * opacity);
                              ++column;
                              ++pixel;
                          }
                      });
}

void Canvas::FillAll(const Paint& paint, float opacity)
{
    Premultiplied* pixel = pixels_.data();
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x)
            Blend(*pixel++, PaintAt(paint, x, y), opacity);
}

void Canvas::Stroke(const Path& path, float width, const Paint& paint, float opacity)
{
    Fill(path.Outlined(width), paint, opacity);
}

void Canvas::StrokeOpen(const Path& path, float width, const Paint& paint, float opacity)
{
    Fill(path.Outlined(width, true), paint, opacity);
}

void Canvas::Draw(const Canvas& layer, float opacity)
{
    for (size_t i = 0; i < pixels_.size(); ++i)
    {
        const Premultiplied& top = layer.pixels_[i];
        Premultiplied& p = pixels_[i];
        const float left = 1.0f - top.a * opacity;
        p = {top.r * opacity + p.r * left, top.g * opacity + p.g * left, top.b * opacity + p.b * left,
             top.a * opacity + p.a * left};
    }
}

void Canvas::DrawMirrored(const Canvas& layer)
{
    Canvas mirrored = layer;
    const auto width = static_cast<size_t>(width_);
    for (size_t row = 0; row < mirrored.pixels_.size(); row += width)
        std::reverse(mirrored.pixels_.data() + row, mirrored.pixels_.data() + row + width);
    Draw(mirrored);
}

void Canvas::Paste(const Canvas& other, int left, int top)
{
    for (int y = 0; y < other.height_; ++y)
        std::copy_n(&other.pixels_[static_cast<size_t>(y) * other.width_], other.width_,
                    &pixels_[static_cast<size_t>(top + y) * width_ + left]);
}

void Canvas::Cut(const Path& path)
{
    std::vector<float> kept(pixels_.size(), 0.0f);
    ForEachCoveredRow(
        path.Moved(origin_.x, origin_.y), scale_, width_, height_,
        [&](int row, int column, const std::vector<float>& shares)
        { std::ranges::copy(shares, kept.begin() + static_cast<std::ptrdiff_t>(row) * width_ + column); });
    for (size_t i = 0; i < pixels_.size(); ++i)
    {
        const float share = std::min(kept[i], 1.0f);
        Premultiplied& p = pixels_[i];
        p = {p.r * share, p.g * share, p.b * share, p.a * share};
    }
}

void Canvas::BlurLines(size_t count, size_t length, size_t next, size_t nextLine, int reach)
{
    const float weight = 1.0f / static_cast<float>(2 * reach + 1);
    std::vector<Premultiplied> line(length);
    for (size_t n = 0; n < count; ++n)
    {
        Premultiplied* first = &pixels_[n * nextLine];
        for (size_t i = 0; i < length; ++i)
            line[i] = first[i * next];
        const auto at = [&](std::ptrdiff_t i) -> const Premultiplied&
        {
            return line[static_cast<size_t>(
                std::clamp<std::ptrdiff_t>(i, 0, static_cast<std::ptrdiff_t>(length) - 1))];
        };
        Premultiplied sum;
        const auto add = [&](const Premultiplied& p, float sign) {
            sum = {sum.r + sign * p.r, sum.g + sign * p.g, sum.b + sign * p.b, sum.a + sign * p.a};
        };
        for (int i = -reach; i <= reach; ++i)
            add(at(i), 1.0f);
        for (size_t i = 0; i < length; ++i)
        {
            first[i * next] = {sum.r * weight, sum.g * weight, sum.b * weight, sum.a * weight};
            add(at(static_cast<std::ptrdiff_t>(i) + reach + 1), 1.0f);
            add(at(static_cast<std::ptrdiff_t>(i) - reach), -1.0f);
        }
    }
}

void Canvas::Blur(float radius)
{
    // Three box blurs in a row come close to a Gaussian.
    const int reach = std::max(static_cast<int>(std::lround(radius * scale_ / 2)), 1);
    const auto width = static_cast<size_t>(width_), height = static_cast<size_t>(height_);
    for (int pass = 0; pass < 3; ++pass)
    {
        BlurLines(height, width, 1, width, reach);
        BlurLines(width, height, width, 1, reach);
    }
}

void Canvas::Shine(float cover)
{
    for (Premultiplied& p : pixels_)
        p.a *= cover;
}

void Canvas::Adjust(const std::function<Colour(Colour, float, float)>& change)
{
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x)
        {
            const Vector2 place = Place(x, y);
            SetPixel(x, y, change(Pixel(x, y), place.x, place.y));
        }
}

Colour Canvas::Pixel(int x, int y) const
{
    const Premultiplied& p = pixels_[static_cast<size_t>(y) * width_ + x];
    return p.a > 0.0f ? Colour{p.r / p.a, p.g / p.a, p.b / p.a, p.a} : Colour{0, 0, 0, 0};
}

void Canvas::SetPixel(int x, int y, const Colour& c)
{
    pixels_[static_cast<size_t>(y) * width_ + x] = {c.r * c.a, c.g * c.a, c.b * c.a, c.a};
}

namespace
{
constexpr uint32_t kOpacity = 0xff000000;

// Dithers, so that slow gradients show no banding. Whole values stay the same.
uint32_t ToByte(float value, uint32_t place)
{
    const float chance = static_cast<float>(HashBits(place) & 0xffff) / 65536.0f;
    return static_cast<uint32_t>(std::clamp(value * 255.0f + 0.02f + chance * 0.96f, 0.0f, 255.0f));
}

// Gives transparent pixels the colour of a visible neighbour, as far as the smaller mipmaps reach.
void SpreadColours(std::vector<uint32_t>& argb, int width, int height)
{
    constexpr int kReach = 8;
    if (std::ranges::find(argb, 0u) == argb.end())
        return;
    for (int pass = 0; pass < kReach; ++pass)
    {
        const std::vector<uint32_t> before = argb;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const size_t i = static_cast<size_t>(y) * width + x;
                if (before[i] != 0)
                    continue;
                const size_t left = x > 0 ? i - 1 : i, right = x < width - 1 ? i + 1 : i;
                const size_t up = y > 0 ? i - width : i, down = y < height - 1 ? i + width : i;
                for (const size_t neighbour : {left, right, up, down})
                    if (before[neighbour] != 0)
                        argb[i] = before[neighbour] & ~kOpacity;
            }
        if (argb == before)
            return;
    }
}
} // namespace

std::vector<uint32_t> Canvas::ToArgb() const
{
    std::vector<uint32_t> argb(pixels_.size());
    for (int y = 0; y < height_; ++y)
        for (int x = 0; x < width_; ++x)
        {
            const auto i = static_cast<uint32_t>(y * width_ + x);
            const Colour c = Pixel(x, y);
            const uint32_t alpha = ToByte(c.a, i * 4);
            if (alpha != 0)
                argb[i] = alpha << 24 | ToByte(c.r, i * 4 + 1) << 16 | ToByte(c.g, i * 4 + 2) << 8 |
                          ToByte(c.b, i * 4 + 3);
        }
    SpreadColours(argb, width_, height_);
    return argb;
}

std::vector<uint32_t> Canvas::ToPremultipliedArgb() const
{
    std::vector<uint32_t> argb(pixels_.size());
    for (uint32_t i = 0; i < argb.size(); ++i)
    {
        const Premultiplied& p = pixels_[i];
        argb[i] = ToByte(p.a, i * 4) << 24 | ToByte(p.r, i * 4 + 1) << 16 | ToByte(p.g, i * 4 + 2) << 8 |
                  ToByte(p.b, i * 4 + 3);
    }
    return argb;
}

Bytes ToTga(const Canvas& canvas)
{
    return WriteTga(canvas.Width(), canvas.Height(), canvas.ToArgb());
}

Bytes ToDds(const Canvas& canvas, DdsFormat format)
{
    return WriteDds(canvas.Width(), canvas.Height(), {canvas.ToArgb()}, format);
}
