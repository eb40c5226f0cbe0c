#include "writers/track_geometry_writer.h"

#include "writers/geometry_writer.h"

#include <unordered_map>

namespace
{
constexpr uint32_t kVersion = 0x20000;
constexpr uint32_t kNone = 0xFFFFFFFF;

class Writer
{
public:
    explicit Writer(const TrackGeometrySource& source)
        : source_(source), file_(source.materials, source.surfaces), tree_(WriteStaticTree(Boxes()))
    {
    }

    TrackGeometryFiles Write()
    {
        file_.Write(kVersion);
        file_.WriteMaterials();
        file_.WriteStreams();
        file_.WriteSurfaces();
        WriteDecorations();
        WriteTrees();
        file_.Write(Matrix4());
        file_.WriteCount(source_.models);
        for (const std::vector<uint32_t>& surfaces : source_.models)
            file_.WriteMesh("", surfaces);
        file_.WriteDummies(source_.dummies);
        WriteStatesAndKinds();
        WriteThings();
        ByteWriter colours;
        colours.WriteArray(std::span<const uint32_t>(colours_));
        return {file_.Take(), std::move(tree_.bytes), colours.Take()};
    }

private:
    // First the fixed surfaces, then the trees.
    std::vector<LeafBox> Boxes() const
    {
        std::vector<LeafBox> boxes;
        for (const uint32_t surface : source_.decorations)
            boxes.push_back(file_.BoxOf({surface}));
        for (const TrackGeometrySource::Tree& tree : source_.trees)
            boxes.push_back(tree.box);
        return boxes;
    }

    void WriteDecorations()
    {
        file_.WriteCount(source_.decorations);
        for (size_t i = 0; i < source_.decorations.size(); ++i)
        {
            const uint32_t surface = source_.decorations[i];
            file_.Write(std::array{surface, 0u, tree_.leaves[i]});
            file_.Write(file_.BoxOf({surface}));
        }
    }

    void WriteTrees()
    {
        std::vector<TrackGeometrySource::Billboard> pictures;
        for (const TrackGeometrySource::Tree& tree : source_.trees)
            if (tree.fromAfar)
                pictures.push_back(*tree.fromAfar);
        for (TrackGeometrySource::Billboard& picture : pictures)
            picture.colour = NumberOf(picture.colour);
        std::vector<uint32_t> leafColours;
        for (const uint32_t colour : source_.leafColours)
            leafColours.push_back(NumberOf(colour));
        file_.WriteList(leafColours);
        file_.WriteList(pictures);
        file_.WriteCount(source_.trees);
        uint32_t picture = 0;
        size_t leaf = source_.decorations.size();
        for (const TrackGeometrySource::Tree& tree : source_.trees)
        {
            file_.Write(std::array{tree.isSmall ? 1u : 0u, 0u, 0u, tree_.leaves[leaf++]});
            file_.Write(tree.place);
            file_.Write(tree.scale);
            for (const auto& surface : {tree.trunk, tree.nearSurface, tree.leaves})
                file_.Write(surface.value_or(kNone));
            file_.Write(tree.firstColour);
            file_.Write(tree.fromAfar ? picture++ : kNone);
            file_.Write(tree.material.value_or(kNone));
        }
    }

    uint32_t NumberOf(uint32_t colour)
    {
        const auto [known, isNew] = numbers_.try_emplace(colour, static_cast<uint32_t>(colours_.size()));
        if (isNew)
            colours_.push_back(colour);
        return known->second;
    }

    void WriteStatesAndKinds()
    {
        file_.WriteCount(source_.states);
        for (const TrackGeometrySource::State& state : source_.states)
        {
            file_.WriteList(state.models);
            file_.Write(state.box);
        }
        file_.WriteCount(source_.kinds);
        for (const TrackGeometrySource::Kind& kind : source_.kinds)
        {
            file_.WriteText("");
            file_.Write(std::array{kind.intact, kind.broken.value_or(kNone)});
        }
    }

    void WriteThings()
    {
        file_.Write(source_.groupCount);
        file_.WriteCount(source_.things);
        for (const TrackGeometrySource::Thing& thing : source_.things)
        {
            file_.Gap(4);
            file_.WriteText(thing.name);
            file_.WriteText(thing.script);
            file_.Write(std::array{thing.variants, thing.group.value_or(kNone)});
            file_.Write(thing.place);
            file_.Write(std::array{0u, thing.kind});
        }
    }

    const TrackGeometrySource& source_;
    GeometryWriter file_;
    StaticTreeFile tree_;
    std::vector<uint32_t> colours_;
    std::unordered_map<uint32_t, uint32_t> numbers_; // index of each colour
};
} // namespace

TrackGeometryFiles WriteTrackGeometry(const TrackGeometrySource& source)
{
    return Writer(source).Write();
}
