#include "world/ai_sector_tree.h"

#include "core/byte_reader.h"
#include "world/ai_route.h"
#include "world/track_ai_file.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace track_ai_file;

void AISectorTree::Read(ByteReader& file, std::vector<AIRoute>& routes)
{
    Clear();
    const size_t numLeaves = file.ReadCount(sizeof(SectorLeaf), "sector leaves");
    file.Read<uint32_t>("sector tree");
    for (const SectorLeaf& record : file.ReadArray<SectorLeaf>(numLeaves, "sector leaves"))
    {
        const uint32_t route = record.section >> 24, section = record.section & 0xFFFFFF;
        if (route >= routes.size() || section >= routes[route].sections.size())
            file.Refuse("a sector names section %u of route %u", section, route);
        leaves_.push_back({record.min, record.max, &routes[route].sections[section]});
    }
    file.Read<uint32_t>("sector tree");

    const size_t numNodes = file.ReadCount(sizeof(SectorNode), "sector nodes");
    file.Read<uint32_t>("sector tree");
    for (const SectorNode& record : file.ReadArray<SectorNode>(numNodes, "sector nodes"))
    {
        // Children must come after their parent, so that every search ends.
        const size_t index = nodes_.size();
        const bool fits = record.count == 0
                              ? record.first > index && record.first < numNodes - 1
                              : record.first <= numLeaves && record.count <= numLeaves - record.first;
        if (!fits)
            file.Refuse("sector node %zu begins at %u of %zu nodes and %zu leaves", index, record.first,
                        numNodes, numLeaves);
        nodes_.push_back({{}, {}, record.first, record.count});
    }
    file.Read<uint32_t>("sector tree");
    file.Read<uint32_t>("sector tree");
    ComputeBounds();
}

void AISectorTree::ComputeBounds()
{
    const auto grow = [](Node& node, const Vector3& min, const Vector3& max)
    {
        node.min = {std::min(node.min.x, min.x), 0, std::min(node.min.z, min.z)};
        node.max = {std::max(node.max.x, max.x), 0, std::max(node.max.z, max.z)};
    };
    // In reverse, so that children are done before their parents.
    constexpr float kFar = std::numeric_limits<float>::max();
    for (size_t i = nodes_.size(); i-- > 0;)
    {
        Node& node = nodes_[i];
        node.min = {kFar, 0, kFar};
        node.max = {-kFar, 0, -kFar};
        for (uint32_t leaf = node.first; leaf < node.first + node.count; ++leaf)
            grow(node, leaves_[leaf].min, leaves_[leaf].max);
        if (node.count == 0)
            for (const Node* child : {&nodes_[node.first], &nodes_[node.first + 1]})
                grow(node, child->min, child->max);
    }
}

struct AISectorTree::Search
{
    Vector3 position;
    const AISection* hint;
    float trackLength;
};

AISection* AISectorTree::FindSection(const Vector3& position, AISection* hint, float trackLength) const
{
    // Most searches end here: a car is still in its section or has just entered the next.
    if (hint)
        for (AISection* section : {hint, hint->next})
            if (section->Contains(position) == AISection::INSIDE)
                return section;
    return nodes_.empty() ? nullptr : SearchNode(nodes_.front(), {position, hint, trackLength});
}

AISection* AISectorTree::SearchNode(const Node& node, const Search& search) const
{
    const Vector3& p = search.position;
    if (p.x < node.min.x || p.x > node.max.x || p.z < node.min.z || p.z > node.max.z)
        return nullptr;
    if (node.count > 0)
        return SearchLeaves(node, search);
    AISection* const found = SearchNode(nodes_[node.first], search);
    return found ? found : SearchNode(nodes_[node.first + 1], search);
}

AISection* AISectorTree::SearchLeaves(const Node& node, const Search& search) const
{
    AISection* otherRoute = nullptr;
    float nearest = std::numeric_limits<float>::max();
    for (uint32_t i = node.first; i < node.first + node.count; ++i)
    {
        AISection* const section = leaves_[i].section;
        if (section->Contains(search.position) != AISection::INSIDE)
            continue;
        if (!search.hint)
            return section;
        float away = std::abs(search.hint->distance - section->distance);
        if (away > search.trackLength * 0.5f)
            away = std::abs(away - search.trackLength);
        if (away >= acceptanceWindow)
            continue;
        if (section->route == search.hint->route)
            return section;
        if (away < nearest)
        {
            nearest = away;
            otherRoute = section;
        }
    }
    return otherRoute;
}
