/*
 * Loads a track's sky and draws it behind the scene. A script fills a gradient of colours, which
 * ColorForDirection picks from by height and lights with the sun. BuildHorizon writes a textured
 * ring into a vertex buffer and keeps its size and height in a matrix. Draw sets up depth,
 * projection and camera for the background, draws the box and then the ring, each if it exists,
 * and finally sets the state that the scene needs.
 */
#include "world/sky.h"

#include "core/fatal_error.h"
#include "core/units.h"
#include "render/camera_node.h"
#include "render/material_pass.h"
#include "render/surface.h"
#include "render/texture.h"
#include "render/texture_manager.h"
#include "script/script_state.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace
{
constexpr int kMaxColours = 512;

// Four bands, each with a quarter of the circle and of the texture's height. Below them, the last row of the
// texture is repeated. It is visible from high up, past the edge of the land.
constexpr int kBands = 4, kSteps = 64;
// 2 rings * 4 bands * 65 columns * 2 vertices = 1040. A band has one column more than it has
// steps, because the texture coordinates jump between bands and the column there is needed twice.
// The buffer is sized by this number but filled from HorizonRing, so change both together.
constexpr int kRingVertices = 2 * kBands * (kSteps + 1) * 2;

// Builds one triangle strip with a radius and height of 1. Where a band or the upper ring ends,
// the next pair lies on the same vertical line, so the triangles that join them have no area.
std::vector<SpriteVertex> HorizonRing()
{
    constexpr float kStep = 2 * std::numbers::pi_v<float> / (kBands * kSteps);
    constexpr float kMargin = 1.0f / 512; // avoids bleeding between neighbouring bands
    constexpr float kBelow = -0.45f;      // relative to the height of a band
    std::vector<SpriteVertex> ring;
    for (const bool isBelow : {false, true})
        for (int band = 0; band < kBands; ++band)
            for (int k = 0; k <= kSteps; ++k)
            {
                const float angle = static_cast<float>(kSteps * band + k) * kStep;
                const float x = std::cos(angle), z = std::sin(angle);
                const float u = std::lerp(kMargin, 1 - kMargin, static_cast<float>(k) / kSteps);
                // Band 1, for example, takes v from 0.25 + 1/512 to 0.5 - 1/512.
                const float top = static_cast<float>(band) / kBands + kMargin,
                            bottom = static_cast<float>(band + 1) / kBands - kMargin;
                ring.push_back({x, isBelow ? 0.0f : 1.0f, z, 0xFFFFFFFF, u, isBelow ? bottom : top});
                ring.push_back({x, isBelow ? kBelow : 0.0f, z, 0xFFFFFFFF, u, bottom});
            }
    return ring;
}
} // namespace

void Sky::Load(const std::string& atmosphere, const Vector3& towardsSun, float sunIntensity)
{
    ScriptState script("atmosphere");
    script.RunFile(atmosphere);
    towardsSun_ = towardsSun;
    sunIntensity_ = sunIntensity;
    ambient_ = script.GetGlobal("SkyDome_Ambient").ToFloat();
    const ScriptValueRef colours = script.GetGlobal("SkyGradient");
    const int count = colours.Length();
    if (count > kMaxColours)
        FatalError("Skydome gradient invalid. %s: expected at most %d colours, not %d", atmosphere.c_str(),
                   kMaxColours, count);
    gradient_.clear();
    // Script lists count from 1, while gradient_ starts at 0.
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        gradient_.push_back(ScriptValueRef::FromIndex(colours, i).ToVector3());
    }
}

Vector3 Sky::ColorForDirection(const Vector3& direction) const
{
    if (gradient_.empty())
        return {};
    const int last = static_cast<int>(gradient_.size()) - 1;
    // The place follows the height, not the angle. With five colours, a y of 1 gives 0, a y of 0.5
    // gives 2, and a y of 0 or less gives 4. The direction must have a length of 1.
    const float place = std::clamp(1.0f - direction.y, 0.0f, 1.0f) * static_cast<float>(last);
    const int nearest = static_cast<int>(std::lrint(place));
    const float share = place - static_cast<float>(nearest);
    const Vector3 colour =
        gradient_[nearest] * (1.0f - share) + gradient_[std::min(nearest + 1, last)] * share;
    // The third power narrows the bright area around the sun: a facing of 0.5 leaves an eighth of
    // the sun's part. Directions facing away from it get the ambient part alone.
    const float facing = std::max(0.0f, Dot(towardsSun_, direction));
    return colour * (facing * facing * facing * sunIntensity_ * 0.5f + ambient_);
}

void Sky::BuildHorizon(const std::string& texture, float radius, float height, float base)
{
    horizonMaterial_.textures[0] =
        GetTextureManager()->GetTexture(TEXTURES_TRACK, texture, TEXTURE_ONE_LEVEL);
    horizonMaterial_.flags = MATERIAL_TWO_SIDED | MATERIAL_NO_DEPTH_WRITE | MATERIAL_ALPHA_TEST;
    // With hard edges, the hills would flicker against the sky.
    horizonMaterial_.blendMode = BLEND_ALPHA;
    horizonMaterial_.UseShader(SHADER_PICTURE);

    const std::vector<SpriteVertex> ring = HorizonRing();
    horizonRing_ = GetRenderDevice()->CreateVertexBuffer(kSpriteVertexFormat, sizeof(SpriteVertex),
                                                         kRingVertices, USAGE_WRITE_ONLY, POOL_MANAGED);
    if (!horizonRing_)
        FatalError("Cannot create vertex buffers");
    std::byte* target = horizonRing_->LockRange(0, 0);
    if (!target)
        FatalError("Cannot lock vertex buffers");
    std::memcpy(target, ring.data(), ring.size() * sizeof ring[0]);
    horizonRing_->Unlock();

    // Scales the ring of size 1: its hills reach from `base` up to `base + height`, and the strip
    // below them ends at `base - 0.45 * height`.
    horizonPlace_ = {};
    horizonPlace_.SetRow(0, {radius, 0, 0});
    horizonPlace_.SetRow(1, {0, height, 0});
    horizonPlace_.SetRow(2, {0, 0, radius});
    horizonPlace_.SetTranslation({0, base, 0});
}

void Sky::Draw(const CameraNode& camera, float boxRotation, float horizonRotation)
{
    constexpr float kNear = 1.0f, kFar = 55000.0f;
    RenderDevice& device = *GetRenderDevice();
    device.SetRenderOption(RO_ZWRITE, 0);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_BEHIND_ALL);
    // Moving the near plane needs the edges scaled by the same factor, or the field of view would
    // change. From 0.1 to 1, a right edge of 0.05 becomes 0.5. The far plane must lie beyond the
    // box, whose corners are about 34,641 away.
    ProjectionRecord far = camera.projection;
    const float scale = kNear / far.nearPlane;
    far.left *= scale;
    far.right *= scale;
    far.bottom *= scale;
    far.top *= scale;
    far.nearPlane = kNear;
    far.farPlane = kFar;
    device.SetProjection(far);
    // Depth writes are off, so the order decides what is in front: the ring has to come after the
    // box.
    if (box_)
    {
        Matrix4 atOrigin = camera.world;
        atOrigin.SetTranslation({});
        device.SetCamera(atOrigin);
        box_->Draw(boxRotation);
    }
    if (horizonRing_)
        DrawHorizon(camera.world, horizonRotation);

    // These are fixed values, not the ones found on entry. Without them, the scene would be drawn
    // with the background's depth test and turned camera.
    device.SetWorldIdentity();
    device.SetCamera(camera.world);
    device.SetProjection(camera.projection);
    device.SetRenderOption(RO_ZWRITE, 1);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_LESS_EQUAL);
}

void Sky::DrawHorizon(const Matrix4& camera, float rotation)
{
    RenderDevice& device = *GetRenderDevice();
    Matrix4 turn;
    MatrixRotationY(turn, rotation * kDegree);
    // Turning the camera about the world's vertical axis looks like turning the ring the other
    // way, which matches the negative angle in SkyBox::Draw. The camera's translation stays, so
    // the ring shifts as the viewer moves.
    device.SetCamera(camera * turn);
    device.SetWorld(horizonPlace_);
    Surface ring;
    ring.material = &horizonMaterial_;
    ring.format = kSpriteVertexFormat;
    ring.stride = sizeof(SpriteVertex);
    ring.primitive = PrimitiveType::TriangleStrip;
    ring.vertexCount = kRingVertices;
    ring.primitiveCount = kRingVertices - 2;
    ring.vertexBuffer = horizonRing_;
    DrawPasses(
        device, horizonMaterial_, [&] { device.DrawSurface(&ring, 0); }, Passes::First);
}
