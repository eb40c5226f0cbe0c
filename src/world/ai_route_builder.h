#pragma once

#include "physics/collision_mesh.h"
#include "world/ai_route.h"

#include <optional>
#include <string>

// Finds the height of the ground at a position: the first surface from above, or the lowest.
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

// Builds routes between the border lines in a stage's data/splines.ai. The racing line is like a string
// pulled tight through the corners.
std::vector<AIRoute> BuildRoutes(const std::string& splinesFile, const GroundProbe& ground);
