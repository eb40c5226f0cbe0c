#pragma once

#include "render/render_device.h"
#include "world/plant_database.h"
#include "world/plant_tree.h"

#include <array>
#include <vector>

class CameraNode;
class TrackScene;

// Draws grass and flowers near the camera. They sway in the wind and fade out in the distance.
class PlantRenderer
{
public:
    void SetDatabase(PlantDatabase& database);
    void Draw(const CameraNode& camera, const TrackScene& scene, int timeMs);

    bool enabled = true;
    float fadeNear = 50.0f, fadeFar = 80.0f; // m along the view direction

private:
    struct Wind // sway of a plant of height 1: forwards, its height then, and sideways in half widths
    {
        float lean, up, slide;
    };
    using WindTable = std::array<Wind, 16>;
    static WindTable WindAt(int timeMs);
    // Writes the run's quads from `vertex` on, and returns their end.
    SpriteVertex* AddRun(SpriteVertex* vertex, const PlantDatabase::Run& run, const CameraNode& camera,
                         const WindTable& wind) const;

    PlantDatabase* database_ = nullptr;
    std::array<std::array<PlantDatabase::Size, 256>, PlantDatabase::kKinds> sizes_;

    // Kept to reuse the memory.
    std::vector<PlantTree::VisibleCluster> visible_;
    std::vector<float> keys_;
    std::vector<uint32_t> order_;
    std::vector<SpriteVertex> vertices_; // sized for the largest view yet
};
