#include "shapes/stage.h"

#include "shapes/ground_finder.h"

#include <iterator>

std::vector<Tree> StandingTrees(const Stage& stage, const GroundFinder& ground)
{
    std::vector<Tree> standing;
    if (!stage.trees)
        return standing;
    for (Tree tree : stage.trees())
    {
        const auto place = ground.At(tree.foot.x, tree.foot.z);
        if (!place || place->ground != Ground::Grass)
            continue;
        constexpr float kSunk = 0.1f; // so that slopes show no gap below the trunk
        tree.foot.y = place->height - kSunk;
        standing.push_back(tree);
    }
    return standing;
}

std::vector<Patch> WithShades(std::vector<Patch> patches, const std::vector<Tree>& trees)
{
    MeshBuilder mesh;
    AddShades(mesh, trees);
    std::ranges::move(mesh.Cut(), std::back_inserter(patches));
    return patches;
}
