#include "art/coverage.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <span>

namespace
{
// Scan lines per row of pixels. Along a scan line the coverage is exact.
constexpr int kLinesPerRow = 16;

struct Crossing
{
    float x;
    int turn; // +1 where an outline runs down, -1 where it runs up
};

// Where the outlines cross the scan lines, from left to right.
class LineCrossings
{
public:
    LineCrossings(const Path& path, float scale, int height)
    {
        const Path::Box box = path.Bounds();
        top = std::clamp(static_cast<int>(std::floor(box.top * scale)), 0, height);
        bottom = std::clamp(static_cast<int>(std::ceil(box.bottom * scale)), top, height);
        const int lines = (bottom - top) * kLinesPerRow;
        const std::vector<Edge> edges = EdgesOf(path, scale, lines);

        // All lines share one array. While a line is being filled, its end moves on from its start.
        ends_.resize(static_cast<size_t>(lines) + 1);
        for (const Edge& edge : edges)
            for (int line = edge.firstLine; line < edge.endLine; ++line)
                ++ends_[static_cast<size_t>(line) + 1];
        std::partial_sum(ends_.begin(), ends_.end(), ends_.begin());
        crossings_.resize(ends_.back());
        for (const Edge& edge : edges)
            for (int line = edge.firstLine; line < edge.endLine; ++line)
            {
                const float y =
                    ((static_cast<float>(line) + 0.5f) / kLinesPerRow + static_cast<float>(top)) / scale;
                const auto& [a, b] = edge.ends;
                const float x = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
                crossings_[ends_[static_cast<size_t>(line)]++] = {x * scale, edge.turn};
            }
        for (size_t line = 0; line < static_cast<size_t>(lines); ++line)
            std::sort(crossings_.data() + Begin(line), crossings_.data() + ends_[line],
                      [](const Crossing& a, const Crossing& b) { return a.x < b.x; });
    }

    std::span<const Crossing> Line(int row, int lineOfRow) const
    {
        const size_t line = static_cast<size_t>(row - top) * kLinesPerRow + static_cast<size_t>(lineOfRow);
        return {crossings_.data() + Begin(line), crossings_.data() + ends_[line]};
    }

    int top, bottom;

private:
    struct Edge
    {
        std::array<Vector2, 2> ends; // the upper one first
        int turn;
        int firstLine = 0, endLine = 0;
    };

    std::vector<Edge> EdgesOf(const Path& path, float scale, int lines) const
    {
        // Scan lines are at (n + 1/2) / kLinesPerRow below the top of the first row.
        const auto lineAt = [&](float y)
        { return static_cast<int>(std::ceil((y * scale - static_cast<float>(top)) * kLinesPerRow - 0.5f)); };
        std::vector<Edge> edges;
        for (const auto& outline : path.Outlines())
            for (size_t i = 0; i < outline.size(); ++i)
            {
                const Vector2 &from = outline[i], &to = outline[i + 1 < outline.size() ? i + 1 : 0];
                Edge edge = from.y < to.y ? Edge{{from, to}, 1} : Edge{{to, from}, -1};
                edge.firstLine = std::max(lineAt(edge.ends[0].y), 0);
                edge.endLine = std::min(lineAt(edge.ends[1].y), lines);
                if (edge.firstLine < edge.endLine)
                    edges.push_back(edge);
            }
        return edges;
    }

    size_t Begin(size_t line) const { return line > 0 ? ends_[line - 1] : 0; }

    std::vector<Crossing> crossings_;
    std::vector<size_t> ends_; // of each line
};

// Accumulates the coverage of each pixel in a row.
class RowShares
{
public:
    explicit RowShares(int width) : whole_(static_cast<size_t>(width)), shares_(whole_.size()) {}

    void Add(float from, float to)
    {
        constexpr float kShare = 1.0f / kLinesPerRow;
        from = std::clamp(from, 0.0f, static_cast<float>(shares_.size()));
        to = std::clamp(to, 0.0f, static_cast<float>(shares_.size()));
        if (from >= to)
            return;
        const auto first = static_cast<size_t>(from);
        const auto last = std::min(static_cast<size_t>(to), shares_.size() - 1);
        if (first == last)
        {
            shares_[first] += (to - from) * kShare;
            return;
        }
        shares_[first] += (static_cast<float>(first + 1) - from) * kShare;
        whole_[first + 1] += kShare;
        whole_[last] -= kShare;
        shares_[last] += (to - static_cast<float>(last)) * kShare;
    }

    const std::vector<float>& Sums()
    {
        float whole = 0.0f;
        for (size_t x = 0; x < shares_.size(); ++x)
            shares_[x] += whole += whole_[x];
        return shares_;
    }

    void Clear()
    {
        std::ranges::fill(whole_, 0.0f);
        std::ranges::fill(shares_, 0.0f);
    }

private:
    // `whole_` holds changes that apply to every pixel from there to the right; `shares_` holds the partly
    // covered ends of spans.
    std::vector<float> whole_, shares_;
};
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
    RowShares shares(right - left);
    for (int row = crossings.top; row < crossings.bottom; ++row)
    {
        shares.Clear();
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
                    shares.Add(start - static_cast<float>(left), crossing.x - static_cast<float>(left));
            }
        }
        use(row, left, shares.Sums());
    }
}
