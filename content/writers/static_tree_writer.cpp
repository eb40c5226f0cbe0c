#include "writers/static_tree_writer.h"

#include "writers/byte_writer.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace
{
constexpr size_t kLeavesOfNode = 8;

struct Record
{
    LeafBox box;
    uint32_t link, count;
};

class Builder
{
public:
    explicit Builder(std::span<const LeafBox> boxes) : boxes_(boxes), order_(boxes.size())
    {
        std::iota(order_.begin(), order_.end(), 0u);
        if (boxes.empty())
            return;
        nodes_.resize(1);
        Split(0, 0, order_.size());
    }

    StaticTreeFile Write() const
    {
        ByteWriter file;
        file.Write(uint64_t{0});
        file.Write(static_cast<uint32_t>(order_.size()));
        StaticTreeFile result;
        result.leaves.resize(order_.size());
        for (uint32_t leaf = 0; leaf < order_.size(); ++leaf)
        {
            const uint32_t box = order_[leaf];
            file.Write(Record{boxes_[box], box, 0});
            result.leaves[box] = leaf;
        }
        file.Write(static_cast<uint32_t>(nodes_.size()));
        file.WriteArray(std::span<const Record>(nodes_));
        result.bytes = file.Take();
        return result;
    }

private:
    // The node gets the boxes from `first` to `last` in the current order.
    void Split(size_t node, size_t first, size_t last)
    {
        const LeafBox around = Around(first, last);
        const auto bytes = [](size_t record) { return static_cast<uint32_t>(record * sizeof(Record)); };
        if (last - first <= kLeavesOfNode)
        {
            nodes_[node] = {around, bytes(first), static_cast<uint32_t>(last - first)};
            return;
        }
        const Vector3& half = around.half;
        const int axis = half.x > half.y && half.x > half.z ? 0 : half.y > half.z ? 1 : 2;
        const size_t middle = (first + last) / 2;
        const auto at = [this](size_t place) { return order_.begin() + static_cast<ptrdiff_t>(place); };
        std::nth_element(at(first), at(middle), at(last),
                         [&](uint32_t a, uint32_t b)
                         { return boxes_[a].centre[axis] < boxes_[b].centre[axis]; });
        const size_t children = nodes_.size();
        nodes_.resize(children + 2);
        nodes_[node] = {around, bytes(children), 0};
        Split(children, first, middle);
        Split(children + 1, middle, last);
    }

    LeafBox Around(size_t first, size_t last) const
    {
        constexpr float kFar = std::numeric_limits<float>::max();
        Vector3 minimum{kFar, kFar, kFar}, maximum = -minimum;
        for (size_t i = first; i < last; ++i)
            for (int axis = 0; axis < 3; ++axis)
            {
                const LeafBox& box = boxes_[order_[i]];
                minimum[axis] = std::min(minimum[axis], box.centre[axis] - box.half[axis]);
                maximum[axis] = std::max(maximum[axis], box.centre[axis] + box.half[axis]);
            }
        return {(minimum + maximum) * 0.5f, (maximum - minimum) * 0.5f};
    }

    std::span<const LeafBox> boxes_;
    std::vector<uint32_t> order_;
    std::vector<Record> nodes_;
};
} // namespace

StaticTreeFile WriteStaticTree(std::span<const LeafBox> boxes)
{
    return Builder(boxes).Write();
}
