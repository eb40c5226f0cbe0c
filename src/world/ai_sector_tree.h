#pragma once

#include "core/maths.h"

#include <cstdint>
#include <vector>

struct AIRoute;
struct AISection;
class ByteReader;

// Finds the section at a position without walking along the routes. Where roads cross or run side by side,
// the section near the hint wins.
class AISectorTree
{
public:
    void Read(ByteReader& file, std::vector<AIRoute>& routes);
    void Clear()
    {
        leaves_.clear();
        nodes_.clear();
    }
    bool IsLoaded() const { return !nodes_.empty(); }

    AISection* FindSection(const Vector3& position, AISection* hint, float trackLength) const;

    // m along the track; sections further from the hint are ignored, so that a shortcut through the woods
    // does not count as driving the track in between.
    float acceptanceWindow = 100.0f;

private:
    struct Leaf
    {
        Vector3 min, max;
        AISection* section;
    };
    struct Node
    {
        Vector3 min, max;
        uint32_t first, count; // of leaves; if the count is 0, `first` is the first of two child nodes
    };
    struct Search;

    void ComputeBounds();
    AISection* SearchNode(const Node& node, const Search& search) const;
    AISection* SearchLeaves(const Node& node, const Search& search) const;

    std::vector<Leaf> leaves_;
    std::vector<Node> nodes_; // the root comes first, and children after their parents
};
