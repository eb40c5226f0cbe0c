#pragma once

#include "physics/collision_mesh.h"
#include "world/ai_route.h"

#include <optional>
#include <string>

// How high the ground lies under a place: the first that one meets from above, or the lowest.
class GroundProbe
{
public:
    GroundProbe(const CollisionMesh& mesh, const PhysicsSurface* surfaces) : mesh_(mesh), surfaces_(surfaces)
    {
    }

    std::optional<float> Highest(const Vector3& position) const;
    std::optional<float> Lowest(const Vector3& position) const;

private:
    std::optional<float> Probe(const Vector3& position, bool lowest) const;

    const CollisionMesh& mesh_;
    const PhysicsSurface* surfaces_;
};

// Builds the routes between the border lines of a stage's data/splines.ai. Their racing
// line is a string pulled tight around the bends.
std::vector<AIRoute> BuildRoutes(const std::string& splinesFile, const GroundProbe& ground);
