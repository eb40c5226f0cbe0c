#pragma once

#include "art/daylight.h"
#include "art/foliage.h"
#include "core/maths.h"
#include "shapes/mesh.h"

#include <vector>

enum class TreeKind
{
    Pine,
    Leafy,
    Birch,
    Bush,
    Willow,
};

struct Tree
{
    TreeKind kind = TreeKind::Pine;
    Vector3 foot;
    float height = 0.0f;
    float turn = 0.0f;   // about its trunk
    float warmth = 0.0f; // colour of its leaves, from 0, green, to 1, autumn
    bool isFlat = false; // always drawn as from afar: cheap, for slopes that no car gets close to
};

// A sprite of a tree's crown, in tree heights from its foot.
struct TreeLeaf
{
    foliage::Sprite sprite;
    Vector3 centre;
    float halfWidth, halfHeight;
    Vector3 outward; // direction from the middle of the crown
};
const std::vector<TreeLeaf>& LeavesOf(TreeKind kind);

struct TreeLook
{
    foliage::Sprite fromAfar;
    float halfWidth;       // of the distant sprite, in tree heights
    float lowest, highest; // m
    bool isSmall = false;  // with a shorter view distance
};
const TreeLook& LookOf(TreeKind kind);

// `light` is how much of the sun reaches the tree.
Colour LeafColour(const Tree& tree, const TreeLeaf& leaf, float light, const Daylight& day = days::kEvening);
// Tint for the distant sprite.
Colour ColourFromAfar(const Tree& tree, float light, const Daylight& day);

// Simple solids instead of trees, to compute their shadows.
void AddShades(MeshBuilder& mesh, const std::vector<Tree>& trees);
