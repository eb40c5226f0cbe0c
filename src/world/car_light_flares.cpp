#include "world/car_light_flares.h"

#include "render/camera_node.h"
#include "render/material.h"
#include "world/sprite_strip.h"

#include <algorithm>
#include <cmath>

namespace CarLightFlares
{
namespace
{
std::vector<const CarLightFlare*> flares;
Texture* texture = nullptr;
float strength = 1.0f;

// Plain colours, added to the frame.
Material FlareMaterial()
{
    Material material;
    material.textures[0] = texture;
    material.blendMode = BLEND_ADD;
    material.flags = MATERIAL_TWO_SIDED | MATERIAL_NO_DEPTH_WRITE;
    material.UseShader(SHADER_PICTURE);
    return material;
}

void AddFlare(SpriteStrip& quads, const CarLightFlare& flare, const CameraNode& camera)
{
    Matrix4 place = flare.orientation;
    if (flare.node)
        MatrixMultiplyAffine(place, flare.orientation, flare.node->world);
    const Vector3 toFlare = place.Translation() - camera.world.Translation();
    if (!(Dot(camera.world.Row(2), toFlare) > camera.nearDistance))
        return;
    const float facing = -Dot(Normalized(toFlare), place.Row(2));
    if (!(facing > 0.0f))
        return;
    const float share = std::lerp(flare.minAlpha, flare.maxAlpha, FastPow(facing, flare.sharpness));
    const long light = std::min(std::lrint(share * flare.brightness * strength * 255.0f), 255L);
    if (light <= 0)
        return;
    const uint32_t colour = 0xFF000000 | static_cast<uint32_t>(light) * 0x010101;
    const Vector4& m = flare.mapping;
    const float x = flare.size.x * 0.5f, y = flare.size.y * 0.5f;
    const Vector3 places[4] = {{x, y, 0}, {-x, y, 0}, {-x, -y, 0}, {x, -y, 0}};
    const Vector2 uv[4] = {{m.x, m.y}, {m.z, m.y}, {m.z, m.w}, {m.x, m.w}};
    SpriteVertex corners[4];
    for (int i = 0; i < 4; ++i)
    {
        const Vector3 corner = TransformPoint(places[i], place);
        corners[i] = {corner.x, corner.y, corner.z, colour, uv[i].x, uv[i].y};
    }
    quads.AddQuad(corners);
}
} // namespace

void Add(const CarLightFlare& flare)
{
    flares.push_back(&flare);
}

void Remove(const CarLightFlare& flare)
{
    std::erase(flares, &flare);
}

std::span<const CarLightFlare* const> All()
{
    return flares;
}

void SetTexture(Texture* newTexture, float newStrength)
{
    texture = newTexture;
    strength = newStrength;
}

void Draw(const CameraNode& camera)
{
    static SpriteStrip quads;
    quads.Clear();
    for (size_t i = 0; i < std::min<size_t>(flares.size(), kMaxDrawn); ++i)
        AddFlare(quads, *flares[i], camera);
    if (quads.IsEmpty())
        return;
    Material material = FlareMaterial();
    quads.Draw(material);
}
} // namespace CarLightFlares
