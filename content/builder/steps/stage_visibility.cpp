// What the walls of a stage hide from those who are between them.
#include "builder/data_set.h"
#include "shapes/shade.h"
#include "shapes/stage.h"
#include "writers/visibility_writer.h"

namespace
{
// From everywhere in the room: a grid of places up to its edges.
std::vector<Vector3> Eyes(const Stage::Room& room)
{
    constexpr int kSteps = 6;
    std::vector<Vector3> eyes;
    for (int x = 0; x <= kSteps; ++x)
        for (int z = 0; z <= kSteps; ++z)
        {
            const auto between = [](float from, float to, int step)
            { return from + (to - from) * static_cast<float>(step) / kSteps; };
            // Who looks from the highest place sees most.
            eyes.push_back({between(room.minimum.x, room.maximum.x, x), room.maximum.y,
                            between(room.minimum.z, room.maximum.z, z)});
        }
    return eyes;
}

bool IsSeen(const Patch& patch, const std::vector<Vector3>& eyes, const Shade& shade)
{
    constexpr size_t kLooks = 60; // at so many of its corners
    constexpr float kBefore = 0.99f;
    const size_t step = patch.corners.size() / kLooks + 1;
    for (size_t i = 0; i < patch.corners.size(); i += step)
        for (const Vector3& eye : eyes)
            if (!shade.IsHidden(eye, patch.corners[i].position - eye, kBefore))
                return true;
    return false;
}

Bytes Visibility(const Stage::Room& room, const std::vector<Patch>& patches)
{
    const Shade shade(patches);
    const std::vector<Vector3> eyes = Eyes(room);
    VisibilitySource source{.minimum = room.minimum, .maximum = room.maximum};
    source.cells.resize(1);
    for (size_t i = 0; i < patches.size(); ++i)
    {
        source.cells[0].push_back(IsSeen(patches[i], eyes, shade));
        source.clusters.push_back(static_cast<int16_t>(i));
    }
    return WriteVisibility(source);
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
        if (stage.room)
            files.Add(stage.folder + "geometry/track_spvs.gen", Visibility(*stage.room, stage.shape()));
}
