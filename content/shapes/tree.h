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
    float turn = 0.0f;   // around its trunk
    float warmth = 0.0f; // of its leaves: from 0, green, to 1, autumn
};

// A part of a tree's crown, in heights of the tree from its foot.
struct TreeLeaf
{
    foliage::Sprite sprite;
    Vector3 centre;
    float halfWidth, halfHeight;
    Vector3 outward; // from the middle of the crown
};
const std::vector<TreeLeaf>& LeavesOf(TreeKind kind);

struct TreeLook
{
    foliage::Sprite fromAfar;
    float halfWidth;       // of that picture, in heights of the tree
    float lowest, highest; // m
    bool isSmall = false;  // seen less far
};
const TreeLook& LookOf(TreeKind kind);

// `light` is how much of the sun reaches the tree.
Colour LeafColour(const Tree& tree, const TreeLeaf& leaf, float light, const Daylight& day = days::kEvening);
// What the picture from afar is multiplied by.
Colour ColourFromAfar(const Tree& tree, float light, const Daylight& day);

// Simple solids in place of the trees, for whoever asks where their shadows fall.
void AddShades(MeshBuilder& mesh, const std::vector<Tree>& trees);
