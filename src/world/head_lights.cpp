#include "world/head_lights.h"

#include "physics/collision_mesh.h"
#include "render/material_pass.h"
#include "render/scene_node.h"
#include "render/surface.h"
#include "world/car_light_flares.h"
#include "world/track.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{
constexpr float kFar = 20.0f, kHalfWidth = 6.0f; // m covered by the texture
constexpr float kLift = 0.005f;                  // m above the ground, to avoid z-fighting

// All headlamps of a car count as one in their centre.
struct Lamps
{
    const SceneNode* car;
    Vector3 sum; // in the car's frame
    int count = 0;
};

std::vector<Lamps> FindLamps()
{
    std::vector<Lamps> cars;
    for (const CarLightFlare* flare : CarLightFlares::All())
    {
        const bool shinesAhead = flare->orientation.Row(2).z > 0.5f;
        if (!shinesAhead || flare->brightness <= 0 || !flare->node)
            continue;
        if (cars.empty() || cars.back().car != flare->node) // lamps of the same car are next to each other
            cars.push_back({flare->node, {}});
        cars.back().sum += flare->orientation.Translation();
        ++cars.back().count;
    }
    return cars;
}
} // namespace

HeadLights::HeadLights(Texture* beam)
{
    material_.textures[0] = beam;
    material_.blendMode = BLEND_ADD;
    material_.flags = MATERIAL_TWO_SIDED | MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0;
    material_.UseShader(SHADER_PICTURE);
}

void HeadLights::Gather(const Track& track)
{
    vertices_.clear();
    for (const Lamps& lamps : FindLamps())
    {
        const Matrix4& car = lamps.car->world;
        const Vector3 ahead{car.Row(2).x, 0, car.Row(2).z};
        constexpr float kUpright = 0.4f; // a car leaning further lights the sky
        if (car.Row(1).y < kUpright || LengthSq(ahead) < 0.1f)
            continue;
        Matrix4 place;
        place.SetRow(2, Normalized(ahead));
        place.SetRow(0, Cross(place.Row(1), place.Row(2)));
        place.SetTranslation(TransformPoint(lamps.sum * (1.0f / static_cast<float>(lamps.count)), car));
        Light(track, place, std::min(static_cast<float>(lamps.count) / 2.0f, 1.0f));
    }
}

void HeadLights::Light(const Track& track, const Matrix4& lamps, float strength)
{
    constexpr float kUp = 1.5f, kDown = 2.5f; // m the ground may rise and fall in front of the car
    std::array<MeshTriangle, 256> ground;
    const int count = track.collisionMesh.CollectTrianglesInOrientedBox(
        {{0, (kUp - kDown) / 2, kFar / 2}, {kHalfWidth, (kUp + kDown) / 2, kFar / 2}}, lamps,
        track.physicsSurfaces.data(), ground, CollideMapped);
    const auto share = static_cast<uint32_t>(std::lrint(strength * track.weather.headLights * 255.0f));
    const uint32_t colour = 0xFF000000 | std::min(share, 255u) * 0x010101;
    for (int i = 0; i < count; ++i)
        for (const Vector3& corner : ground[i].corner)
        {
            const Vector3 away = corner - lamps.Translation();
            vertices_.push_back({corner.x, corner.y + kLift, corner.z, colour,
                                 0.5f + Dot(away, lamps.Row(0)) / (2 * kHalfWidth),
                                 1.0f - Dot(away, lamps.Row(2)) / kFar});
        }
}

void HeadLights::Draw()
{
    if (vertices_.empty())
        return;
    Surface surface;
    surface.material = &material_;
    surface.format = kSpriteVertexFormat;
    surface.stride = sizeof(SpriteVertex);
    surface.vertexCount = static_cast<int>(vertices_.size());
    surface.primitiveCount = surface.vertexCount / 3;
    surface.vertexData = vertices_.data();
    RenderDevice& device = *GetRenderDevice();
    device.SetWorldIdentity();
    DrawPasses(device, material_, [&] { device.DrawSurface(&surface, 0); });
}
