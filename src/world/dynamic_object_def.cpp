#include "world/dynamic_object_def.h"

#include <algorithm>
#include <cmath>

void DynamicObjectDef::ComputeRadius()
{
    boundingRadius = 0.0f;
    for (const State* state : {&intact, &broken})
    {
        if (state->lods.count == 0)
            continue;
        const Bounds& bounds = state->lods.levels[0].mesh->bounds;
        const Vector3 h = (bounds.maximum - bounds.minimum) * 0.5f;
        const float a = h.x * h.x, b = h.y * h.y, c = h.z * h.z;
        // Between the sphere around the box and the circle around its smallest side.
        const float radius =
            0.25f * std::sqrt(a + b + c) + 0.75f * std::sqrt(std::min({a + b, a + c, b + c}));
        boundingRadius = std::max(boundingRadius, radius);
    }
}
