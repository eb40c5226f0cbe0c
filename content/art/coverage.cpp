#include "art/coverage.h"

#include <algorithm>

namespace
{
// Each pixel row is measured along this many lines; along a line the measure is exact.
constexpr int kLinesPerRow = 16;

struct Crossing
{
    float x;
    int turn; // +1 where an outline runs down, -1 where it runs up
};

class LineCrossings
{
public:
    LineCrossings(const Path& path, float scale, int height)
    {
        const Path::Box box = path.Bounds();
        top = std::clamp(static_cast<int>(std::floor(box.top * scale)), 0, height);
        bottom = std::clamp(static_cast<int>(std::ceil(box.bottom * scale)), top, height);
        lines_.resize(static_cast<size_t>(bottom - top) * kLinesPerRow);
        for (const auto& outline : path.Outlines())
            for (size_t i = 0; i < outline.size(); ++i)
                AddEdge(outline[i], outline[(i + 1) % outline.size()], scale);
        for (auto& line : lines_)
            std::ranges::sort(line, {}, &Crossing::x);
    }

    const std::vector<Crossing>& Line(int row, int line) const
    {
        return lines_[static_cast<size_t>(row - top) * kLinesPerRow + static_cast<size_t>(line)];
    }

    int top, bottom;

private:
    void AddEdge(Vector2 a, Vector2 b, float scale)
    {
        const int turn = a.y < b.y ? 1 : -1;
        if (turn < 0)
            std::swap(a, b);
        // Measuring lines lie at (n + 1/2) / kLinesPerRow below the first row's top.
        const auto lineAt = [&](float y)
        { return static_cast<int>(std::ceil((y * scale - static_cast<float>(top)) * kLinesPerRow - 0.5f)); };
        const int first = std::max(lineAt(a.y), 0);
        const int last = std::min(lineAt(b.y), static_cast<int>(lines_.size()));
        for (int line = first; line < last; ++line)
        {
            const float y =
                ((static_cast<float>(line) + 0.5f) / kLinesPerRow + static_cast<float>(top)) / scale;
            const float x = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
            lines_[static_cast<size_t>(line)].push_back({x * scale, turn});
        }
    }

    std::vector<std::vector<Crossing>> lines_;
};

void AddSpan(std::vector<float>& shares, float from, float to)
{
    constexpr float kShare = 1.0f / kLinesPerRow;
    from = std::clamp(from, 0.0f, static_cast<float>(shares.size()));
    to = std::clamp(to, 0.0f, static_cast<float>(shares.size()));
    if (from >= to)
        return;
    const auto first = static_cast<size_t>(from);
    const auto last = std::min(static_cast<size_t>(to), shares.size() - 1);
    if (first == last)
    {
        shares[first] += (to - from) * kShare;
        return;
    }
    shares[first] += (static_cast<float>(first + 1) - from) * kShare;
    for (size_t x = first + 1; x < last; ++x)
        shares[x] += kShare;
    shares[last] += (to - static_cast<float>(last)) * kShare;
}
} // namespace

void ForEachCoveredRow(const Path& path, float scale, int width, int height,
                       const std::function<void(int, int, const std::vector<float>&)>& use)
{
    if (path.Outlines().empty())
        return;
    const Path::Box box = path.Bounds();
    const int left = std::clamp(static_cast<int>(std::floor(box.left * scale)), 0, width);
    const int right = std::clamp(static_cast<int>(std::ceil(box.right * scale)), left, width);
    if (left == right)
        return;

    const LineCrossings crossings(path, scale, height);
    std::vector<float> shares;
    for (int row = crossings.top; row < crossings.bottom; ++row)
    {
        shares.assign(static_cast<size_t>(right - left), 0.0f);
        for (int line = 0; line < kLinesPerRow; ++line)
        {
            int winding = 0;
            float start = 0.0f;
            for (const Crossing& crossing : crossings.Line(row, line))
            {
                if (winding == 0)
                    start = crossing.x;
                winding += crossing.turn;
                if (winding == 0)
                    AddSpan(shares, start - static_cast<float>(left), crossing.x - static_cast<float>(left));
            }
        }
        use(row, left, shares);
    }
}
