#include "world/track_geometry.h"

#include "render/geometry_reader.h"
#include "world/static_tree.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace
{
constexpr uint32_t kVersionWithPlacementMatrix = 0x10004;
constexpr uint32_t kVersionWithDefinitions = 0x20000; // later versions have an extra number at the start
constexpr uint32_t kNone = 0xFFFFFFFF;
constexpr float kSmallestHalf = 0.025f; // m; thinner boxes fall through the ground

// A body turns about its shape's origin, which must be inside its box. If it is just outside, the box is
// enlarged; false if it is too far away.
bool CoverOrigin(Box& box)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        float& half = box.half[axis];
        half = std::max(half, kSmallestHalf);
        const float offset = std::abs(box.centre[axis]), wanted = 1.1f * offset;
        if (half >= wanted)
            continue;
        const float missing = offset - half;
        if (missing >= 0.08f && missing >= 0.1f * offset)
            return false;
        half = wanted;
    }
    return true;
}
} // namespace

class TrackGeometryReader
{
public:
    TrackGeometryReader(TrackGeometry& geometry, ByteView bytes, const std::string& path,
                        const TrackGeometry::Source& source, StaticTree& tree)
        : geometry_(geometry), source_(source), tree_(tree), reader_(bytes, path), file_(reader_.File())
    {
    }

    void Read()
    {
        if (reader_.Version() > kVersionWithDefinitions)
            reader_.Skip(4);
        reader_.ReadMaterials(source_.makeMaterial);
        reader_.ReadStreams(geometry_.blocks_, source_.colours);
        source_.advance(0.2f);
        reader_.ReadSurfaces(geometry_.surfaces);
        ReadDecorations();
        source_.advance(0.1f);
        ReadTrees();
        source_.advance(0.2f);
        if (reader_.Version() >= kVersionWithPlacementMatrix)
            geometry_.placementTransform = file_.Read<Matrix4>("the placement matrix");
        reader_.ReadMeshes(geometry_.meshes, geometry_.surfaces);
        reader_.ReadDummies(geometry_.dummies, source_.variant);
        if (reader_.Version() >= kVersionWithDefinitions)
        {
            ReadStates();
            ReadDefinitions();
            ReadPlacements([this] { return ReadDefinition(); });
        }
        else
            ReadPlacements([this] { return ReadModelList(); });
        source_.advance(0.1f);
    }

private:
    using State = DynamicObjectDef::State;

    void ReadDecorations();
    void ReadTrees();
    void ReadTree();
    void ReadStates();
    void ReadDefinitions();
    template <typename ReadKind> void ReadPlacements(ReadKind readKind);
    DynamicObjectDef* ReadDefinition();
    DynamicObjectDef* ReadModelList();
    LodTable ReadLods();

    void Bind(Renderable& object, uint32_t leaf) { tree_.Bind(leaf, object); }
    uint32_t Leaf() { return reader_.Index(tree_.LeafCount(), "leaf"); }
    // An index below the count, or kNone.
    uint32_t OptionalIndex(size_t count, const char* what)
    {
        const uint32_t index = reader_.Number(what);
        if (index != kNone && index >= count)
            file_.Refuse("%s %u of %zu", what, index, count);
        return index;
    }
    Surface* OptionalSurface(bool ofBillboards);

    TrackGeometry& geometry_;
    const TrackGeometry::Source& source_;
    StaticTree& tree_;
    GeometryReader reader_;
    ByteReader& file_;
    std::vector<State> states_;
    std::map<std::vector<uint32_t>, DynamicObjectDef*> modelLists_;
};

void TrackGeometryReader::ReadDecorations()
{
    const bool hasBoxes = reader_.Version() >= GeometryReader::kVersionWithoutBoxes;
    for (size_t left = file_.ReadCount(16, "fixed objects"); left > 0; --left)
    {
        TrackDecoration& decoration = geometry_.decorations.emplace_back();
        const uint32_t surface = reader_.Index(geometry_.surfaces.size(), "surface");
        decoration.surface = &reader_.Drawable(geometry_.surfaces, surface);
        reader_.Skip(4);
        const uint32_t leaf = Leaf();
        if (!hasBoxes)
            reader_.Skip(4);
        const auto box = hasBoxes ? file_.Read<GeometryReader::SurfaceBox>("an object's box")
                                  : reader_.SurfaceBoxes()[surface];
        decoration.centre = box.centre;
        decoration.halfSize = box.half;
        Bind(decoration, leaf);
    }
}

void TrackGeometryReader::ReadTrees()
{
    geometry_.leafColours_ = file_.ReadArray<uint32_t>(file_.ReadCount(4, "leaf colours"), "leaf colours");
    // Vertices can have their own colours, but trees only have three-byte indices into the table.
    const auto colourOf = [this](uint32_t number)
    { return reader_.ColourOf(number & 0xFFFFFF, source_.colours) & 0xFFFFFF; };
    for (uint32_t& colour : geometry_.leafColours_)
        colour = colourOf(colour);
    geometry_.farBillboards_ =
        file_.ReadArray<Billboard>(file_.ReadCount(sizeof(Billboard), "tree billboards"), "tree billboards");
    for (Billboard& billboard : geometry_.farBillboards_)
        billboard.colour = colourOf(billboard.colour);
    for (size_t left = file_.ReadCount(116, "trees"); left > 0; --left)
        ReadTree();
}

void TrackGeometryReader::ReadTree()
{
    TrackLodObject& tree = geometry_.trees.emplace_back();
    tree.lodClass = static_cast<int>(reader_.Index(std::size(geometry_.treeMaterials), "tree size"));
    reader_.Skip(8);
    const uint32_t leaf = Leaf();
    tree.matrix = file_.Read<Matrix4>("a tree's matrix");
    tree.scale = file_.Read<Vector3>("a tree's scale");
    for (int row = 0; row < 3; ++row)
        tree.matrix.SetRow(row, tree.matrix.Row(row) * tree.scale[row]);
    tree.baseSurface = OptionalSurface(false);
    tree.nearSurface = OptionalSurface(false);
    tree.elements = OptionalSurface(true);
    const uint32_t firstColour = reader_.Number("a tree's first colour");
    const size_t colours = tree.elements ? tree.elements->primitiveCount : 0;
    if (colours > 0 && firstColour + colours > geometry_.leafColours_.size())
        file_.Refuse("colours from %u on, %zu of them, of %zu", firstColour, colours,
                     geometry_.leafColours_.size());
    tree.elementColours = colours > 0 ? &geometry_.leafColours_[firstColour] : nullptr;
    const uint32_t billboard = OptionalIndex(geometry_.farBillboards_.size(), "a tree's billboard");
    tree.farBillboard = billboard != kNone ? &geometry_.farBillboards_[billboard] : nullptr;
    const uint32_t material = OptionalIndex(reader_.MaterialCount(), "a tree's material");

    // All trees of a size share their materials.
    TreeMaterials& shared = geometry_.treeMaterials[tree.lodClass];
    const auto take = [](Material*& slot, const Surface* surface)
    { slot = surface ? surface->material : slot; };
    take(shared.base, tree.baseSurface);
    take(shared.nearSurface, tree.nearSurface);
    take(shared.elements, tree.elements);
    if (material != kNone)
        shared.billboard = reader_.MaterialAt(material);
    Bind(tree, leaf);
}

Surface* TrackGeometryReader::OptionalSurface(bool ofBillboards)
{
    const uint32_t i = OptionalIndex(geometry_.surfaces.size(), "surface");
    if (i == kNone)
        return nullptr;
    Surface& surface = geometry_.surfaces[i];
    if (!ofBillboards)
        return &reader_.Drawable(geometry_.surfaces, i);
    if (!surface.vertexData || surface.stride != sizeof(Billboard))
        file_.Refuse("expected surface %u to be a tree's leaves", i);
    return &surface;
}

LodTable TrackGeometryReader::ReadLods()
{
    LodTable lods;
    const uint32_t count = reader_.Number("an object's meshes");
    if (count == 0 || count > std::size(lods.levels))
        file_.Refuse("expected 1 to %zu meshes per object, not %u", std::size(lods.levels), count);
    lods.count = static_cast<int>(count);
    for (uint32_t i = 0; i < count; ++i)
    {
        const Mesh& mesh = geometry_.meshes[reader_.Index(geometry_.meshes.size(), "shape")];
        lods.levels[i] = {&mesh, source_.lodDistances[i]};
        for (Surface* surface : mesh.surfaces)
            if (!(surface->flags & Surface::kBlended))
                surface->SetBucket(BUCKET_OBJECTS);
    }
    return lods;
}

void TrackGeometryReader::ReadStates()
{
    for (size_t left = file_.ReadCount(32, "object states"); left > 0; --left)
    {
        State& state = states_.emplace_back();
        state.lods = ReadLods();
        state.shape.box.centre = file_.Read<Vector3>("an object's box");
        state.shape.box.half = file_.Read<Vector3>("an object's box");
        state.isUsable = CoverOrigin(state.shape.box);
    }
}

void TrackGeometryReader::ReadDefinitions()
{
    for (size_t left = file_.ReadCount(9, "object definitions"); left > 0; --left)
    {
        DynamicObjectDef& definition = geometry_.definitions.emplace_back();
        file_.ReadText("a definition's name");
        definition.intact = states_[reader_.Index(states_.size(), "object state")];
        const uint32_t broken = OptionalIndex(states_.size(), "object state");
        definition.stateCount = broken == kNone ? 1 : 2;
        if (broken != kNone)
            definition.broken = states_[broken];
        if (!definition.intact.isUsable || !definition.broken.isUsable)
            definition.stateCount = 0;
        definition.ComputeRadius();
    }
}

template <typename ReadKind> void TrackGeometryReader::ReadPlacements(ReadKind readKind)
{
    geometry_.groupCount = static_cast<int>(reader_.Number("object groups"));
    const size_t count = file_.ReadCount(86, "objects");
    // Every group has at least one object.
    if (geometry_.groupCount < 0 || static_cast<size_t>(geometry_.groupCount) > count)
        file_.Refuse("expected at most one group per object, not %d for %zu", geometry_.groupCount, count);
    for (size_t i = 0; i < count; ++i)
    {
        DynamicObjectPlacement placement;
        reader_.Skip(4);
        placement.name = file_.ReadText("an object's name");
        placement.kind = file_.ReadText("an object's kind");
        const uint32_t variants = reader_.Number("an object's variants");
        const uint32_t group = OptionalIndex(geometry_.groupCount, "object group");
        placement.group = group == kNone ? -1 : static_cast<int>(group);
        placement.matrix = file_.Read<Matrix4>("an object's matrix");
        placement.definition = readKind();
        if ((variants & source_.variant) != 0 && placement.definition->stateCount > 0)
            geometry_.placements.push_back(std::move(placement));
    }
}

DynamicObjectDef* TrackGeometryReader::ReadDefinition()
{
    reader_.Skip(4);
    return &geometry_.definitions[reader_.Index(geometry_.definitions.size(), "object definition")];
}

// Older files list the meshes with each object. Objects with the same list share a definition.
DynamicObjectDef* TrackGeometryReader::ReadModelList()
{
    const size_t start = file_.Position();
    const auto list =
        file_.ReadArray<uint32_t>(file_.ReadCount(4, "an object's meshes"), "an object's meshes");
    const size_t end = file_.Position();
    DynamicObjectDef*& definition = modelLists_[list];
    if (definition)
        return definition;
    file_.Seek(start, "an object's meshes");
    definition = &geometry_.definitions.emplace_back();
    State& state = definition->intact;
    state.lods = ReadLods();
    file_.Seek(end, "an object");
    const Bounds& bounds = state.lods.levels[0].mesh->bounds;
    state.shape.box.centre = bounds.centre;
    state.shape.box.half = (bounds.maximum - bounds.minimum) * 0.5f;
    for (int axis = 0; axis < 3; ++axis)
        state.shape.box.half[axis] = std::max(state.shape.box.half[axis], kSmallestHalf);
    definition->stateCount = 1;
    definition->ComputeRadius();
    return definition;
}

void TrackGeometry::Read(ByteView bytes, const std::string& path, const Source& source, StaticTree& tree)
{
    TrackGeometryReader(*this, bytes, path, source, tree).Read();
}
