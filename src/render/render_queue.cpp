#include "render/render_queue.h"

#include "render/draw_order.h"
#include "render/material_pass.h"
#include "render/shader.h"
#include "render/texture.h"

#include <utility>

namespace
{
// The bits of a draw word that the device sees: the light, and the flag that it is set.
constexpr uint32_t kDrawWordBits = 0xFFFF0001;

// Passes a world matrix to the device only if it has changed.
class WorldMatrix
{
public:
    explicit WorldMatrix(RenderDevice& device) : device_(device) {}

    void Use(const void* matrix)
    {
        if (isSet_ && matrix == current_)
            return;
        isSet_ = true;
        current_ = matrix;
        if (matrix)
            device_.SetWorld(*static_cast<const Matrix4*>(matrix));
        else
            device_.SetWorldIdentity();
    }

private:
    RenderDevice& device_;
    const void* current_ = nullptr;
    bool isSet_ = false;
};

void DrawEntry(RenderDevice& device, WorldMatrix& world, const RenderQueueEntry& entry)
{
    world.Use(entry.context);
    device.DrawSurface(entry.surface, entry.parameter & kDrawWordBits);
}

void DrawBatch(RenderDevice& device, WorldMatrix& world, Material* material, DrawRun batch)
{
    if (!material)
        return;
    DrawPasses(device, *material,
               [&]
               {
                   for (const RenderQueueEntry* entry : batch)
                       DrawEntry(device, world, *entry);
               });
}

// Blended edges become hard ones, which need no sorting.
void DrawBatchCutout(RenderDevice& device, WorldMatrix& world, Material* material, DrawRun batch)
{
    if (!material || (material->flags & MATERIAL_CUTOUT) == 0)
        return DrawBatch(device, world, material, batch);
    constexpr uint32_t kEdge = 64;
    const uint32_t flags = material->flags;
    const uint32_t blendMode = std::exchange(material->blendMode, 0);
    const uint32_t alphaReference = std::exchange(material->alphaReference, kEdge);
    material->flags = (flags | MATERIAL_ALPHA_TEST) & ~MATERIAL_NO_DEPTH_WRITE;
    DrawBatch(device, world, material, batch);
    material->flags = flags;
    material->blendMode = blendMode;
    material->alphaReference = alphaReference;
}

bool SameMaterial(const RenderQueueEntry& a, const RenderQueueEntry& b)
{
    return a.surface->material == b.surface->material;
}

uint32_t TextureNumber(const Material& material)
{
    return material.textures[0] ? material.textures[0]->sequenceNumber : 0;
}

// Which of the four override materials replaces a shader; -1 if it does not hide the sun.
int OverrideFor(uint32_t shader)
{
    switch (shader)
    {
    case SHADER_SCENERY:
    case SHADER_SHINY_SCENERY:
    case SHADER_SHINY_SCENERY_2:
        return 0;
    case SHADER_OBJECT:
    case SHADER_OBJECT_2:
    case SHADER_SHINY_OBJECT:
        return 1;
    case SHADER_GROUND:
        return 2;
    case SHADER_GROUND_2:
        return 3;
    default:
        return -1;
    }
}

// The same for surfaces with holes, which keep their texture.
int TexturedOverrideFor(uint32_t shader)
{
    if (shader == SHADER_SCENERY_WITH_HOLES)
        return 0;
    if (shader == SHADER_OBJECT_WITH_HOLES)
        return 1;
    const int plain = OverrideFor(shader);
    return plain <= 1 ? plain : -1;
}

// Minimises shader changes first, then texture changes. Otherwise goes front to back.
std::vector<const RenderQueueEntry*> SortForState(std::span<const RenderQueueEntry> entries)
{
    DrawOrder order(entries);
    order.SortNearFirst();
    order.SortBy([](const RenderQueueEntry& entry) { return entry.parameter & kDrawWordBits; });
    order.SortBy(BufferNumber);
    order.SortByMaterial(
        [](const Material& material, uint32_t number)
        {
            const uint32_t priority = material.shader ? material.shader->priority : 2;
            return (number & 0x3FF) | (TextureNumber(material) & 0x3FFF) << 10 | priority << 24;
        });
    return order.Take();
}

using BatchDrawer = void (*)(RenderDevice&, WorldMatrix&, Material*, DrawRun);

void DrawByMaterial(DrawRun entries, BatchDrawer drawBatch)
{
    RenderDevice& device = *GetRenderDevice();
    WorldMatrix world(device);
    ForEachRun(entries, SameMaterial,
               [&](DrawRun run) { drawBatch(device, world, run[0]->surface->material, run); });
}
} // namespace

void RenderQueue::Clear()
{
    for (std::vector<RenderQueueEntry>& bucket : buckets_)
        bucket.clear();
}

void RenderQueue::FlushSorted(int bucket)
{
    if (!buckets_[bucket].empty())
        DrawByMaterial(SortForState(buckets_[bucket]), DrawBatch);
    buckets_[bucket].clear();
}

void RenderQueue::FlushSortedCutout(int bucket)
{
    if (!buckets_[bucket].empty())
        DrawByMaterial(SortForState(buckets_[bucket]), DrawBatchCutout);
    buckets_[bucket].clear();
}

void RenderQueue::FlushBackToFront(int bucket)
{
    if (buckets_[bucket].empty())
        return;
    DrawOrder order(buckets_[bucket]);
    order.SortFarFirst();
    DrawByMaterial(order.Take(), DrawBatch);
    buckets_[bucket].clear();
}

void RenderQueue::FlushTwoPass(int bucket)
{
    if (buckets_[bucket].empty())
        return;
    // A material is drawn in one go, in the place of its furthest surface.
    DrawOrder order(buckets_[bucket]);
    order.SortFarFirst();
    order.SortByMaterial([](const Material& material, uint32_t number)
                         { return material.transparentLayer << 24 | number; });
    RenderDevice& device = *GetRenderDevice();
    WorldMatrix world(device);
    ForEachRun(order.Take(), SameMaterial,
               [&](DrawRun run)
               {
                   if (!run[0]->surface->material)
                       return;
                   DrawTwoPasses(
                       device, *run[0]->surface->material,
                       [&]
                       {
                           for (size_t i = run.size(); i-- > 0;)
                               DrawEntry(device, world, *run[i]);
                       },
                       [&]
                       {
                           for (const RenderQueueEntry* entry : run)
                               DrawEntry(device, world, *entry);
                       });
               });
    buckets_[bucket].clear();
}

void RenderQueue::FlushNodeConstant(int bucket)
{
    if (buckets_[bucket].empty())
        return;
    RenderDevice& device = *GetRenderDevice();
    ForEachRun(SortForState(buckets_[bucket]), SameMaterial,
               [&](DrawRun run)
               {
                   if (!run[0]->surface->material)
                       return;
                   DrawPasses(device, *run[0]->surface->material,
                              [&]
                              {
                                  for (const RenderQueueEntry* entry : run)
                                  {
                                      entry->surface->drawConstants = entry->context;
                                      device.DrawSurface(entry->surface, entry->parameter & kDrawWordBits);
                                  }
                              });
               });
    buckets_[bucket].clear();
}

// These flushes only count the pixels that hide the sun, so they get by with one material per kind of shader.
// Entries of one object are next to each other already, and all sorts keep them so.

void RenderQueue::FlushWithOverrides(int bucket, std::span<Material> overrides)
{
    if (buckets_[bucket].empty())
        return;
    const auto shaderOf = [](const RenderQueueEntry& entry) { return entry.surface->material->shaderIndex; };
    DrawOrder order(buckets_[bucket]);
    order.SortBy(shaderOf);
    RenderDevice& device = *GetRenderDevice();
    WorldMatrix world(device);
    ForEachRun(
        order.Take(), [&](const auto& a, const auto& b) { return shaderOf(a) == shaderOf(b); },
        [&](DrawRun run)
        {
            if (const int i = OverrideFor(shaderOf(*run[0])); i >= 0)
                DrawBatch(device, world, &overrides[i], run);
        });
    buckets_[bucket].clear();
}

void RenderQueue::FlushWithOverridesKeepTexture(int bucket, std::span<Material> overrides)
{
    if (buckets_[bucket].empty())
        return;
    const auto alike = [](const RenderQueueEntry& a, const RenderQueueEntry& b)
    {
        const Material &one = *a.surface->material, &other = *b.surface->material;
        return one.textures[0] == other.textures[0] && one.shaderIndex == other.shaderIndex;
    };
    DrawOrder order(buckets_[bucket]);
    order.SortBy([](const RenderQueueEntry& entry) { return TextureNumber(*entry.surface->material); });
    RenderDevice& device = *GetRenderDevice();
    WorldMatrix world(device);
    Material* chosen = nullptr; // keeps the last one for a shader without an override
    ForEachRun(order.Take(), alike,
               [&](DrawRun run)
               {
                   const Material& material = *run[0]->surface->material;
                   if (const int i = TexturedOverrideFor(material.shaderIndex); i >= 0)
                       chosen = &overrides[i];
                   if (!chosen)
                       return;
                   chosen->textures[0] = material.textures[0];
                   chosen->flags =
                       (chosen->flags & ~MATERIAL_TWO_SIDED) | (material.flags & MATERIAL_TWO_SIDED);
                   DrawBatch(device, world, chosen, run);
               });
    buckets_[bucket].clear();
}
