#include "shapes/tree_objects.h"

#include <map>

namespace
{
using Billboard = TrackGeometrySource::Billboard;

class TreeObjects
{
public:
    TreeObjects(TrackGeometrySource& geometry, const Shade& shade, const Daylight& day)
        : geometry_(geometry), shade_(shade), day_(day)
    {
        ModelSource::Material material;
        material.name = "trees";
        material.shader = 0;
        material.blendMode = 1;
        material.textures[0] = "trees.tga";
        material_ = static_cast<uint32_t>(geometry.materials.size());
        geometry.materials.push_back(material);
    }

    void Add(const Tree& tree)
    {
        const TreeLook& look = LookOf(tree.kind);
        TrackGeometrySource::Tree& made = geometry_.trees.emplace_back();
        made.isSmall = look.isSmall;
        MatrixRotationY(made.place, tree.turn);
        made.place.SetTranslation(tree.foot);
        made.scale = {tree.height, tree.height, tree.height};
        const std::vector<TreeLeaf> flat{{look.fromAfar, {0, 0.5f, 0}, look.halfWidth, 0.5f, {}}};
        const std::vector<TreeLeaf>& leaves = tree.isFlat ? flat : LeavesOf(tree.kind);
        made.leaves = SurfaceOf(tree, leaves);

        // Only the upper half may be in the sun.
        constexpr float kClear = 1.05f; // of the tree's own width, to be clear of its own shade
        const Vector3 towardsSun = Normalized(day_.towardsSun);
        const float away = look.halfWidth * tree.height * kClear;
        const auto lightAt = [&](float height)
        {
            const Vector3 place = tree.foot + Vector3{0, height * tree.height, 0} + towardsSun * away;
            return shade_.IsHidden(place, towardsSun) ? 0.0f : 1.0f;
        };
        const float low = lightAt(0.25f), high = lightAt(0.75f);
        const uint32_t farColour = ToArgb(ColourFromAfar(tree, (low + high) / 2, day_));
        made.firstColour = static_cast<uint32_t>(geometry_.leafColours.size());
        for (const TreeLeaf& leaf : leaves)
            geometry_.leafColours.push_back(
                tree.isFlat
                    ? farColour
                    : ToArgb(LeafColour(tree, leaf, std::lerp(low, high, Smooth(0.25f, 0.75f, leaf.centre.y)),
                                        day_)));

        const float half = tree.height / 2;
        const Vector3 middle = tree.foot + Vector3{0, half, 0};
        made.fromAfar =
            Billboard{middle, look.halfWidth * tree.height, half, foliage::CellsOf(look.fromAfar), farColour};
        made.material = material_;
        made.box = {middle, {half * 0.8f, half * 1.1f, half * 0.8f}};
    }

private:
    uint32_t SurfaceOf(const Tree& tree, const std::vector<TreeLeaf>& leaves)
    {
        const auto [known, isNew] = surfaces_.emplace(std::pair(tree.kind, tree.isFlat),
                                                      static_cast<uint32_t>(geometry_.surfaces.size()));
        if (isNew)
        {
            std::vector<Billboard> sprites;
            for (const TreeLeaf& leaf : leaves)
                sprites.push_back(
                    {leaf.centre, leaf.halfWidth, leaf.halfHeight, foliage::CellsOf(leaf.sprite)});
            geometry_.surfaces.push_back(
                ModelSource::Triangles(material_, ModelVertex::Billboard, sprites, {}));
        }
        return known->second;
    }

    TrackGeometrySource& geometry_;
    const Shade& shade_;
    const Daylight& day_;
    uint32_t material_ = 0;
    std::map<std::pair<TreeKind, bool>, uint32_t> surfaces_;
};
} // namespace

void AddTrees(TrackGeometrySource& geometry, const std::vector<Tree>& trees, const Shade& shade,
              const Daylight& day)
{
    if (trees.empty())
        return;
    TreeObjects objects(geometry, shade, day);
    for (const Tree& tree : trees)
        objects.Add(tree);
}
