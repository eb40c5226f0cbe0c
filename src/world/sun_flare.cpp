/*
 * Draws the sun's glow and lens flare, and measures how much of the sun the scenery hides.
 * UpdateVisibility draws the scenery around the sun through a very narrow lens into a tiny
 * texture, then adds up its pixels into a second one that belongs to the view. DrawLensFlare hands
 * that texture to its shader, so UpdateVisibility has to run first for the same view. DrawGlow
 * doesn't use it. Both drawing methods get the sun's place on the screen from Find, and `position`
 * serves as a direction towards the sun.
 */
#include "world/sun_flare.h"

#include "core/units.h"
#include "render/material_pass.h"
#include "render/render_queue.h"
#include "render/texture.h"
#include "render/texture_manager.h"
#include "render/track_objects.h"
#include "script/script_state.h"
#include "world/track.h"

#include <array>
#include <cmath>
#include <cstring>
#include <numbers>

namespace
{
constexpr int kSide = 16; // pixels in the small textures
// With 16 pixels across 1.5 degrees, a pixel covers about 0.09 degrees. Scenery farther away than
// kFar doesn't hide the sun.
constexpr float kLens = 1.5f * kDegree, kNear = 0.1f, kFar = 300.0f;
constexpr float kPixelScale = 128.0f; // objects smaller than a pixel then hide nothing

constexpr uint32_t kGlowFlags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE;

Material Plain(int shader, uint32_t flags)
{
    Material material;
    material.flags = flags;
    material.UseShader(shader);
    return material;
}

// In pixels of the render target. Each quad covers all of it with the colour of one texel.
struct PixelVertex
{
    float x, y, z, w, u, v;
};

// Makes 256 quads, or 1024 vertices. All four corners of a quad have the same u and v, at the
// centre of a texel, so that filtering mixes in no neighbour: column 0 gives 0.5 / 16 = 0.03125.
std::vector<PixelVertex> PixelQuads()
{
    constexpr float kEdge = kSide;
    std::vector<PixelVertex> vertices;
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const float u = (static_cast<float>(column) + 0.5f) / kSide;
            const float v = (static_cast<float>(row) + 0.5f) / kSide;
            for (const Vector2 corner : {Vector2{0, 0}, {kEdge, 0}, {kEdge, kEdge}, {0, kEdge}})
                vertices.push_back({corner.x, corner.y, 0, 1, u, v});
        }
    return vertices;
}

// Falls back to the back buffer's format if the chosen one fails. The result can still be null,
// which UpdateVisibility checks.
TextureRef SmallTarget(RenderDevice& device)
{
    const int format = device.ChooseFormat(FORMAT_X8R8G8B8, 2, USAGE_RENDER_TARGET, 10);
    TextureRef target = device.CreateRenderTarget(nullptr, kSide, kSide, 1, format);
    return target ? target : device.CreateRenderTarget(nullptr, kSide, kSide, 1, FORMAT_BACK_BUFFER);
}
} // namespace

SunFlare::SunFlare(const std::string& path)
    : glow_(Plain(SHADER_PICTURE, kGlowFlags)), flare_(Plain(SHADER_LENS_FLARE, kGlowFlags)),
      reduction_(Plain(SHADER_SUN_VISIBILITY, MATERIAL_NO_DEPTH_WRITE))
{
    glow_.blendMode = BLEND_ADD;
    flare_.blendMode = BLEND_ADD_ALPHA;
    glow_.alphaReference = flare_.alphaReference = 1;
    Load(path);
    PrepareOcclusion();
}

void SunFlare::Load(const std::string& path)
{
    ScriptState script;
    script.RunFile(path);
    TextureManager& textures = *GetTextureManager();
    // The directories must be set before `load` is called, as the script gives just the names of
    // the textures. They are settings of the shared manager, not of this object.
    textures.SetSearchDir("data/global/flares/");
    textures.SetSecondarySearchDir("");
    const auto load = [&](const char* global) {
        return textures.GetTexture(TEXTURES_TRACK, script.GetGlobal(global).ToString(), TEXTURE_SHRINKS_MORE);
    };
    glow_.textures[0] = load("GlowMap");
    flare_.textures[0] = load("FlareMap");
    // The script's sizes are in degrees. Find supplies the scale that turns the radians into
    // pixels.
    glowSize_ = script.GetGlobal("GlowSize").ToFloat() * kDegree;

    const ScriptValueRef list = script.GetGlobal("Flares");
    for (int i = 1; i <= list.Length(); ++i)
    {
        const ScriptStackGuard guard(script);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(list, i);
        elements_.push_back({entry.GetFieldVector2("UVTopLeft"), entry.GetFieldVector2("UVBottomRight"),
                             entry.GetFieldFloat("Size") * kDegree, entry.GetFieldFloat("Sharpness"),
                             entry.GetFieldFloat("Location"), entry.GetFieldFloat("AngleScale"),
                             entry.GetFieldFloat("AngleRotation")});
    }
}

// Creates the small textures, and the telephoto camera that looks at the sun.
void SunFlare::PrepareOcclusion()
{
    RenderDevice& device = *GetRenderDevice();
    occlusionTarget_ = SmallTarget(device);
    for (Sight& sight : sights_)
        sight.share = SmallTarget(device);
    reduction_.textures[0] = occlusionTarget_.get();
    reduction_.blendMode = BLEND_ADD;
    reduction_.alphaReference = 0;

    occlusionCamera_.nearDistance = kNear;
    occlusionCamera_.farDistance = kFar;
    occlusionCamera_.fieldOfView = kLens;
    // The lens is symmetrical and square, like the texture it draws into: tan(0.75 degrees) * 0.1
    // is about 0.0013 to each side.
    const float edge = std::tan(kLens / 2) * kNear;
    occlusionCamera_.projection = {-edge, edge, -edge, edge, kNear, kFar};

    const std::vector<PixelVertex> quads = PixelQuads();
    pixelQuads_ = device.CreateVertexBuffer(0, sizeof(PixelVertex), static_cast<int>(quads.size()),
                                            USAGE_WRITE_ONLY, POOL_MANAGED);
    if (std::byte* target = pixelQuads_ ? pixelQuads_->LockRange(0, 0) : nullptr)
    {
        std::memcpy(target, quads.data(), quads.size() * sizeof quads[0]);
        pixelQuads_->Unlock();
    }
}

// Once it has drawn or cleared something, the device is left with one of the small textures as its
// render target, so the caller must set its own target before drawing on. The queue's content is
// lost if there is anything to draw.
void SunFlare::UpdateVisibility(int view, const CameraNode& camera, const Track& track, RenderQueue& queue)
{
    constexpr float kBehind = -0.001f;
    Sight& sight = sights_[view];
    // The small negative limit still accepts a sun exactly to the side. When this is false, the
    // share keeps its old content, and DrawLensFlare skips the view.
    sight.isAhead = occlusionTarget_ && sight.share && Dot(position, camera.world.Row(2)) >= kBehind;
    if (!sight.isAhead)
        return;
    occlusionCamera_.world = LightBasis(-position);
    occlusionCamera_.world.SetTranslation(camera.world.Translation());

    visible_.clear();
    track.scene.CullForView(visible_, occlusionCamera_, kPixelScale);
    RenderDevice& device = *GetRenderDevice();
    // Nothing stands in front of the sun, so the share becomes white directly, without drawing and
    // adding up.
    if (visible_.empty())
    {
        device.SetRenderTarget(sight.share.get());
        device.Clear(0xFFFFFFFF, 1.0f, CLEAR_COLOUR);
        return;
    }
    device.SetRenderTarget(occlusionTarget_.get());
    // White means an unhidden sun, and the scenery is drawn over it. Depth isn't cleared, and the
    // override materials don't write it: what counts is whether a pixel is covered, not by which
    // object.
    device.Clear(0xFFFFFFFF, 1.0f, CLEAR_COLOUR);
    device.SetWorldIdentity();
    device.SetCamera(occlusionCamera_.world);
    device.SetProjection(occlusionCamera_.projection);
    DrawOccluders(track, queue);
    AddUpInto(*sight.share);
}

// Draws what CullForView found, in its cheapest form: track meshes at their coarsest level and LOD
// objects as billboards. Kinds not listed here don't hide the sun. The queue is borrowed, and is
// emptied before and after.
void SunFlare::DrawOccluders(const Track& track, RenderQueue& queue)
{
    queue.Clear();
    for (const VisibleObject& visible : visible_)
        switch (visible.object->kind)
        {
        case RENDERABLE_TRACK_MESH:
            static_cast<TrackMeshInstance*>(visible.object)->SubmitCoarsest(queue);
            break;
        case RENDERABLE_TRACK_DECORATION:
            visible.object->Submit(occlusionCamera_, visible.planeMask, queue);
            break;
        case RENDERABLE_TRACK_LOD_OBJECT:
            SubmitBillboard(occlusionCamera_, *static_cast<TrackLodObject*>(visible.object), queue);
            break;
        default:
            break;
        }
    std::array solid{Plain(46, MATERIAL_NO_DEPTH_WRITE), Plain(SHADER_OCCLUDER, MATERIAL_NO_DEPTH_WRITE),
                     Plain(44, MATERIAL_NO_DEPTH_WRITE), Plain(45, MATERIAL_NO_DEPTH_WRITE)};
    std::array withHoles{Plain(SHADER_OCCLUDER_LEAVES, kGlowFlags), Plain(SHADER_OCCLUDER_MODEL, kGlowFlags)};
    for (Material& material : withHoles)
        material.alphaReference = 128;
    for (const int bucket : {BUCKET_SCENERY, BUCKET_OBJECTS, BUCKET_GROUND})
        queue.FlushWithOverrides(bucket, solid);
    // These objects keep their own textures, because the alpha in them decides where the sun
    // shines through.
    for (const int bucket : {BUCKET_CUTOUTS, BUCKET_CUTOUTS_ON_GROUND})
        queue.FlushWithOverridesKeepTexture(bucket, withHoles);
    // A class without a billboard material is skipped, so its trees hide nothing.
    for (const int lodClass : {1, 0})
        if (Material* material = track.geometry.treeMaterials[lodClass].billboard)
            queue.FlushBillboards(BUCKET_TREE_BILLBOARDS + lodClass, *material);
    // The entries were chosen for the narrow lens and must not reach the next user of the queue.
    queue.Clear();
}

// Reduces 256 pixels to one value: each is added to every pixel of the other target.
void SunFlare::AddUpInto(Texture& share)
{
    RenderDevice& device = *GetRenderDevice();
    device.SetRenderTarget(&share);
    // The quads are blended by addition, so the sum has to start at 0.
    device.Clear(0, 1.0f, CLEAR_COLOUR);
    Surface quads;
    quads.material = &reduction_;
    quads.stride = sizeof(PixelVertex);
    // 256 quads make 1024 vertices, 512 triangles and 1536 indices. The quads are measured in
    // pixels, so the share must be as large as the texture being read.
    quads.vertexCount = kSide * kSide * 4;
    quads.primitiveCount = kSide * kSide * 2;
    quads.indexCount = kSide * kSide * 6;
    quads.vertexBuffer = pixelQuads_;
    quads.indexBuffer = device.GetQuadIndexBuffer();
    DrawPasses(
        device, reduction_, [&] { device.DrawSurface(&quads, 0); }, Passes::First);
}

// Finds the sun's place in the view, with x and y from -1 to 1 between the edges of the viewport.
// If the sun isn't ahead, the division by z gives meaningless or infinite values, so callers check
// isAhead before they use the rest.
SunFlare::OnScreen SunFlare::Find(const CameraNode& camera) const
{
    RenderDevice& device = *GetRenderDevice();
    OnScreen sun;
    device.GetViewport(sun.left, sun.top, sun.width, sun.height);
    const Vector3 inView = TransformDirectionInverse(position, camera.world);
    const ProjectionRecord& lens = camera.projection;
    sun.isAhead = inView.z > lens.nearPlane;
    // Using just the right and upper edges assumes a symmetrical lens. With a right edge equal to
    // the near distance, a sun 45 degrees to the right gets x = 1.
    sun.x = inView.x / inView.z * lens.nearPlane / lens.right;
    sun.y = inView.y / inView.z * lens.nearPlane / lens.top;
    // Computed from the place on the screen, so flares fade alike with any lens: 1 in the centre,
    // about 0.71 at the middle of an edge and 0.58 in a corner.
    sun.cosine = 1.0f / std::sqrt(sun.x * sun.x + sun.y * sun.y + 1.0f);

    constexpr float kUsualLens = std::numbers::pi_v<float> / 2;
    float aspectWidth, aspectHeight;
    device.GetAspect(aspectWidth, aspectHeight);
    // With a lens of 90 degrees and a width of 1920, a size of 10 degrees (0.175 radians) becomes
    // about 335 pixels. Half the field of view doubles it.
    sun.scaleX = kUsualLens / camera.fieldOfView * static_cast<float>(sun.width);
    // Corrects for pixels that aren't square. A 1920 x 1080 screen with an aspect of 16:9 gives a
    // factor of 1, and 1280 x 1024 stretched to the same aspect gives 1.42.
    sun.scaleY = sun.scaleX * aspectWidth / aspectHeight * static_cast<float>(device.screenHeight) /
                 static_cast<float>(device.screenWidth);
    return sun;
}

void SunFlare::DrawGlow(const CameraNode& camera)
{
    constexpr float kMargin = 10;
    const OnScreen sun = Find(camera);
    if (!sun.isAhead)
        return;
    const auto half = [](int size) { return static_cast<float>(size / 2); };
    const float left = static_cast<float>(sun.left), top = static_cast<float>(sun.top);
    // Pixels count downwards while sun.y points up, hence the 1 - sun.y. In a viewport 1920 wide
    // that starts at 0, a sun.x of 0.5 lands at 1440.
    const float x = left + (sun.x + 1) * half(sun.width), y = top + (1 - sun.y) * half(sun.height);
    const float across = sun.scaleX * glowSize_ / 2, up = sun.scaleY * glowSize_ / 2;
    if (x + across < left - kMargin || x - across > left + static_cast<float>(sun.width) + kMargin ||
        y + up < top - kMargin || y - up > top + static_cast<float>(sun.height) + kMargin)
        return;
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    device.SetSpriteMaterial(&glow_);
    device.AddSprite({x - across, y - up, x + across, y + up, 0, 0, 1, 1});
    device.End2D();
    device.SetSpriteMaterial(nullptr);
}

void SunFlare::DrawLensFlare(int view, const CameraNode& camera)
{
    const OnScreen sun = Find(camera);
    // The first test uses this camera, the second the result of the last UpdateVisibility for the
    // view. Both are needed, as the share may be out of date or missing.
    if (!sun.isAhead || !sights_[view].isAhead)
        return;
    flare_.textures[1] = sights_[view].share.get();
    const Vector2 half{static_cast<float>(sun.width / 2), static_cast<float>(sun.height / 2)};
    const Vector2 place{half.x + half.x * sun.x, half.y - half.y * sun.y}; // within the viewport
    // Grows from 0 in the upper left corner over pi in the centre to 2 pi in the lower right, so
    // the elements turn as the sun crosses the screen.
    const float turn = (place.y / static_cast<float>(sun.height) + place.x / static_cast<float>(sun.width)) *
                       std::numbers::pi_v<float>;
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    device.SetSpriteMaterial(&flare_);
    for (const Element& element : elements_)
    {
        // FastPow cannot return values as small as those far outside the view.
        constexpr float kDark = -8.0f; // as a power of two
        // 2 to the power of -8 gives a light of 255 / 256, which the test below would drop as
        // well, so nothing visible is lost. A cosine of 0.71 with a sharpness of 20 gives about
        // -10 and is skipped.
        if (std::log2(sun.cosine) * element.sharpness < kDark)
            continue;
        const auto light = static_cast<uint32_t>(std::lrint(255 * FastPow(sun.cosine, element.sharpness)));
        if (light <= 1)
            continue;
        // The elements lie on the line through the sun and the centre. A location of 0 is the
        // centre, -1 the sun itself and 1 its mirror image. With a half width of 960 and the sun
        // at 1440, 0.5 gives 720.
        const float x = static_cast<float>(sun.left) + half.x + (half.x - place.x) * element.location;
        const float y = static_cast<float>(sun.top) + half.y + (half.y - place.y) * element.location;
        // Half the size, since the corners go from -1 to 1. An angleScale of 1 enlarges the
        // element by about 29% when the sun is at the middle of an edge.
        const float size = ((1 - sun.cosine) * element.angleScale + 1) * element.size / 2;
        const float angle = turn * element.angleRotation, c = std::cos(angle), s = std::sin(angle);
        // Turns the corner first and scales it afterwards, so that a turned element keeps its
        // shape where scaleX and scaleY differ. The multiplication copies the light into all four
        // bytes of the colour, 0x80 becoming 0x80808080, so it must fit into one byte.
        const auto corner = [&](float i, float j, float u, float v)
        {
            return SpriteVertex{x + sun.scaleX * size * (i * c - j * s),
                                y + sun.scaleY * size * (i * s + j * c),
                                1.0f,
                                light * 0x01010101,
                                u,
                                v};
        };
        const Vector2 &a = element.upperLeft, &b = element.lowerRight;
        device.AddQuad({corner(-1, -1, a.x, a.y), corner(1, -1, b.x, a.y), corner(1, 1, b.x, b.y),
                        corner(-1, 1, a.x, b.y)});
    }
    device.End2D();
    // Takes the material off the device again, so that sprites drawn later don't use it.
    device.SetSpriteMaterial(nullptr);
}
