#pragma once

#include "core/maths.h"

#include <cstdint>
#include <string>

class CollisionMesh;
class Image;
struct PhysicsSurface;

// How much of the sky's light and of the sun's reaches the ground under a thing.
struct GroundLightRecord
{
    bool isDirty = true; // the thing has moved: to be sampled before it is drawn
    uint8_t ambient = 255;
    uint8_t sun = 255;
    Vector3 position;

    // For the surfaces that stand in this light.
    uint32_t DrawWord() const { return static_cast<uint32_t>(sun) << 24 | ambient << 16 | 1; }
};

// One byte for each place of the ground, with the light of the sky in its low half and that of the sun
// in its high half. The sides are powers of two.
Image ReadGroundLightMap(const std::string& path);
void SampleGroundLighting(GroundLightRecord& record, const CollisionMesh& ground,
                          const PhysicsSurface* surfaces, const Image& map);
