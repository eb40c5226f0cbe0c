#include "shapes/simplify.h"

#include "core/maths.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace
{
LookPoint Difference(const LookPoint& a, const LookPoint& b)
{
    LookPoint result;
    for (size_t i = 0; i < result.size(); ++i)
        result[i] = a[i] - b[i];
    return result;
}

float Dot(const LookPoint& a, const LookPoint& b)
{
    float sum = 0.0f;
    for (size_t i = 0; i < a.size(); ++i)
        sum += a[i] * b[i];
    return sum;
}

// The plane of a triangle, or the line of an edge at the mesh's border.
class Flat
{
public:
    Flat(const LookPoint& a, const LookPoint& b, const LookPoint& c, float weight = 1.0f)
        : origin_(a), weight_(weight)
    {
        AddAxis(Difference(b, a));
        AddAxis(Difference(c, a));
    }

    float DistanceSq(const LookPoint& point) const
    {
        const LookPoint way = Difference(point, origin_);
        float distance = Dot(way, way);
        for (int i = 0; i < count_; ++i)
            distance -= std::pow(Dot(way, axes_[i]), 2.0f);
        return distance * weight_ * weight_;
    }

private:
    void AddAxis(LookPoint way)
    {
        for (int i = 0; i < count_; ++i)
        {
            const float along = Dot(way, axes_[i]);
            for (size_t k = 0; k < way.size(); ++k)
                way[k] -= along * axes_[i][k];
        }
        const float length = std::sqrt(Dot(way, way));
        if (length < 1e-5f)
            return;
        for (float& value : way)
            value /= length;
        axes_[count_++] = way;
    }

    LookPoint origin_;
    float weight_; // how much a distance counts
    LookPoint axes_[2];
    int count_ = 0;
};

// Moves one point after the other onto a neighbour. At a seam, a point has several corners, which move
// together.
class Simplifier
{
public:
    Simplifier(const std::vector<LookPoint>& corners, std::vector<uint16_t> triangles)
        : corners_(corners), triangles_(std::move(triangles)), pointOf_(corners.size()),
          flatsOf_(corners.size())
    {
        std::map<std::array<float, 3>, int> points;
        for (size_t i = 0; i < corners.size(); ++i)
            pointOf_[i] = points
                              .try_emplace({corners[i][0], corners[i][1], corners[i][2]},
                                           static_cast<int>(points.size()))
                              .first->second;
        trianglesAt_.resize(points.size());
        FindFlats();
    }

    // Until nothing is left that costs at most `error`.
    void Run(float error)
    {
        limit_ = error * error;
        while (RunPass())
            ;
    }

    std::vector<uint16_t> Take() { return std::move(triangles_); }

private:
    struct Move
    {
        float cost;
        int from, to;
        bool operator<(const Move& other) const { return cost < other.cost; }
    };

    void FindFlats()
    {
        constexpr float kBorder = 3.0f; // gaps between panels are narrow
        std::map<std::pair<int, int>, int> uses;
        const auto edge = [this](uint16_t a, uint16_t b) { return std::minmax({pointOf_[a], pointOf_[b]}); };
        ForEachEdge([&](uint16_t a, uint16_t b, uint16_t) { ++uses[edge(a, b)]; });
        const auto add = [this](const Flat& flat, std::initializer_list<uint16_t> corners)
        {
            for (const uint16_t corner : corners)
                flatsOf_[corner].insert(static_cast<int>(flats_.size()));
            flats_.push_back(flat);
        };
        ForEachEdge(
            [&](uint16_t a, uint16_t b, uint16_t c)
            {
                add({corners_[a], corners_[b], corners_[c]}, {a});
                if (uses[edge(a, b)] == 1)
                    add({corners_[a], corners_[b], corners_[b], kBorder}, {a, b});
            });
    }

    template <typename Use> void ForEachEdge(Use use) const
    {
        for (size_t i = 0; i < triangles_.size(); i += 3)
            for (size_t k = 0; k < 3; ++k)
                use(triangles_[i + k], triangles_[i + (k + 1) % 3], triangles_[i + (k + 2) % 3]);
    }

    bool RunPass()
    {
        for (std::vector<size_t>& list : trianglesAt_)
            list.clear();
        for (size_t i = 0; i < triangles_.size(); ++i)
            trianglesAt_[pointOf_[triangles_[i]]].push_back(i / 3 * 3);
        std::vector<Move> moves;
        for (int point = 0; point < static_cast<int>(trianglesAt_.size()); ++point)
            if (const Move move = FindCheapest(point); move.cost <= limit_)
                moves.push_back(move);
        std::ranges::stable_sort(moves, {}, &Move::cost);

        std::vector<bool> hasChanged(trianglesAt_.size());
        for (const Move& move : moves)
        {
            const std::set<int> around = PointsAround(move.from);
            if (std::ranges::any_of(around, [&](int point) { return hasChanged[point]; }))
                continue;
            for (const int point : around)
                hasChanged[point] = true;
            Apply(move);
        }
        const auto isFlat = [this](size_t i)
        {
            const int a = pointOf_[triangles_[i]], b = pointOf_[triangles_[i + 1]],
                      c = pointOf_[triangles_[i + 2]];
            return a == b || b == c || c == a;
        };
        std::vector<uint16_t> left;
        for (size_t i = 0; i < triangles_.size(); i += 3)
            if (!isFlat(i))
                left.insert(left.end(), &triangles_[i], &triangles_[i] + 3);
        triangles_ = std::move(left);
        return !moves.empty();
    }

    std::set<int> PointsAround(int point) const
    {
        std::set<int> points;
        for (const size_t triangle : trianglesAt_[point])
            for (size_t k = 0; k < 3; ++k)
                points.insert(pointOf_[triangles_[triangle + k]]);
        return points;
    }

    Move FindCheapest(int from) const
    {
        Move best{1e9f, from, from};
        for (const int to : PointsAround(from))
            if (to != from)
                best = std::min(best, Move{CostOf(from, to), from, to});
        return best;
    }

    // Each corner moves to one that it shares a triangle with; -1 if there is none.
    int Target(uint16_t corner, int to) const
    {
        for (const size_t triangle : trianglesAt_[pointOf_[corner]])
        {
            const uint16_t* corners = &triangles_[triangle];
            if (std::find(corners, corners + 3, corner) == corners + 3)
                continue;
            for (size_t k = 0; k < 3; ++k)
                if (pointOf_[corners[k]] == to)
                    return corners[k];
        }
        return -1;
    }

    Vector3 PlaceOf(int corner) const
    {
        return {corners_[corner][0], corners_[corner][1], corners_[corner][2]};
    }

    float CostOf(int from, int to) const
    {
        constexpr float kImpossible = 1e9f;
        float cost = 0.0f;
        for (const size_t triangle : trianglesAt_[from])
        {
            std::array<Vector3, 3> before, after;
            bool disappears = false;
            for (size_t k = 0; k < 3; ++k)
            {
                const uint16_t corner = triangles_[triangle + k];
                before[k] = after[k] = PlaceOf(corner);
                disappears |= pointOf_[corner] == to;
                if (pointOf_[corner] != from)
                    continue;
                const int target = Target(corner, to);
                if (target < 0)
                    return kImpossible;
                after[k] = PlaceOf(target);
                for (const int flat : flatsOf_[corner])
                {
                    cost = std::max(cost, flats_[flat].DistanceSq(corners_[target]));
                    if (cost > limit_)
                        return kImpossible;
                }
            }
            constexpr float kMostTurned = 0.5f; // the cosine between a triangle's normals before and after
            const Vector3 old = Cross(before[1] - before[0], before[2] - before[0]),
                          now = Cross(after[1] - after[0], after[2] - after[0]);
            if (!disappears && Dot(old, now) <= kMostTurned * Length(old) * Length(now))
                return kImpossible;
        }
        return cost;
    }

    void Apply(const Move& move)
    {
        std::map<uint16_t, uint16_t> targets;
        for (const size_t triangle : trianglesAt_[move.from])
            for (size_t k = 0; k < 3; ++k)
                if (const uint16_t corner = triangles_[triangle + k]; pointOf_[corner] == move.from)
                    targets[corner] = static_cast<uint16_t>(Target(corner, move.to));
        for (const auto& [corner, target] : targets)
            flatsOf_[target].merge(flatsOf_[corner]);
        for (const size_t triangle : trianglesAt_[move.from])
            for (size_t k = 0; k < 3; ++k)
                if (const auto found = targets.find(triangles_[triangle + k]); found != targets.end())
                    triangles_[triangle + k] = found->second;
    }

    float limit_ = 0.0f; // a move may cost no more
    const std::vector<LookPoint>& corners_;
    std::vector<uint16_t> triangles_;
    std::vector<int> pointOf_; // of each corner
    std::vector<Flat> flats_;
    std::vector<std::set<int>> flatsOf_; // that a corner must stay close to
    std::vector<std::vector<size_t>> trianglesAt_;
};
} // namespace

std::vector<uint16_t> Simplify(const std::vector<LookPoint>& corners, std::vector<uint16_t> triangles,
                               float error)
{
    Simplifier simplifier(corners, std::move(triangles));
    // What costs nothing goes first.
    for (const float share : {0.1f, 0.3f, 0.6f, 1.0f})
        simplifier.Run(error * share);
    return simplifier.Take();
}
