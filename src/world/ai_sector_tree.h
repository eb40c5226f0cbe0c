#pragma once

#include "core/maths.h"

#include <cstdint>
#include <vector>

struct AIRoute;
struct AISection;
class ByteReader;

// Finds the section under a place without walking along the routes. Where roads cross
// or run side by side, the one near the hint wins.
class AISectorTree
{
public:
    void Read(ByteReader& file, std::vector<AIRoute>& routes);
    void Clear() { leaves_.clear(), nodes_.clear(); }
    bool IsLoaded() const { return !nodes_.empty(); }

    AISection* FindSection(const Vector3& position, AISection* hint, float trackLength) const;

    // How far along the track a section may lie from the hint. Keeps its value until it is
    // set anew, so that whoever cuts through the woods does not gain the way between.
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
        uint32_t first, count; // leaves; a count of 0: two nodes
    };
    struct Search;

    void ComputeBounds();
    AISection* SearchNode(const Node& node, const Search& search) const;
    AISection* SearchLeaves(const Node& node, const Search& search) const;

    std::vector<Leaf> leaves_;
    std::vector<Node> nodes_; // the root first, children behind their parents
};
