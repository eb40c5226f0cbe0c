#pragma once

#include "render/texture.h"
#include "render/track_objects.h"
#include "support/device.h"
#include "support/fixed_things.h"
#include "world/ground_light.h"
#include "world/parallel_shadow.h"
#include "world/track.h"

#include <array>
#include <deque>
#include <vector>

// A meadow that slopes down to a lake, with boxes, a fence, and a car that casts a shadow. The evening sun
// shines from behind on the left. It is the current track while it lives.
class SmallWorld
{
public:
    static constexpr Vector3 kCar{0, 0.9f, 4};

    // Without bounds, nothing is ever culled.
    explicit SmallWorld(KDX9Device& device, bool hasBounds = true);
    ~SmallWorld();

    Track track;
    ParallelShadow shadow;
    SceneNode car;

private:
    void AddGround();
    void AddFence();
    void AddFixed(Surface& surface, const Vector3& minimum, const Vector3& maximum);
    void AddCar();
    MeshNode& AddBox(const Vector3& centre, const Vector3& half, uint32_t colour);
    void MakeWater();

    Material& NewMaterial(int shader, TextureRef texture);
    template <typename Vertex>
    Surface& NewSurface(Material& material, const std::vector<Vertex>& vertices, uint32_t format);

    KDX9Device& device_;
    const bool hasBounds_;
    std::vector<TextureRef> textures_;
    std::deque<Material> materials_;
    std::deque<Surface> surfaces_;
    std::deque<Mesh> meshes_;
    std::deque<MeshNode> boxes_;
    std::deque<TrackDecoration> decorations_;
    std::deque<GroundLightRecord> lights_;
    FixedThings fixed_;
};
