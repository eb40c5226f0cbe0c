#pragma once

#include "render/render_device.h"
#include "world/plant_database.h"
#include "world/plant_tree.h"

#include <array>
#include <vector>

class CameraNode;
class TrackScene;

// Draws grass and flowers near the camera. They bend in the wind, and fade before they end.
class PlantRenderer
{
public:
    void SetDatabase(PlantDatabase& database);
    void Draw(const CameraNode& camera, const TrackScene& scene, int timeMs);

    bool enabled = true;
    float fadeNear = 50.0f, fadeFar = 80.0f; // metres along the view

private:
    struct Wind // how far a plant of height 1 leans to its front and up, and the half width it moves aside
    {
        float lean, up, slide;
    };
    using WindTable = std::array<Wind, 16>;
    static WindTable WindAt(int timeMs);
    // Writes its quads from there on, and gives their end.
    SpriteVertex* AddRun(SpriteVertex* vertex, const PlantDatabase::Run& run, const CameraNode& camera,
                         const WindTable& wind) const;

    PlantDatabase* database_ = nullptr;
    std::array<std::array<PlantDatabase::Size, 256>, PlantDatabase::kKinds> sizes_;

    // Kept for their memory.
    std::vector<PlantTree::VisibleCluster> visible_;
    std::vector<float> keys_;
    std::vector<uint32_t> order_;
    std::vector<SpriteVertex> vertices_; // as many as a view ever had
};
