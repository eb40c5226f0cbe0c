#pragma once

#include "render/shader_numbers.h"
#include "render/surface.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

class RenderDevice;

struct RenderQueueEntry
{
    Surface* surface;
    // What the bucket needs besides the surface: its world matrix (null for surfaces in world space), the
    // BonePalette in BUCKET_SKINNED, the TrackLodObject in BUCKET_TREE_ELEMENTS, or in BUCKET_TREE_BILLBOARDS
    // the Billboard, which has no surface.
    const void* context;
    float depth;        // along the camera's forward axis
    uint32_t parameter; // the draw word, or a colour for trees
};

// Everything to be drawn in one view. First, every visible object puts its surfaces into buckets; then the
// buckets are flushed one by one, each in the way that suits its contents.
class RenderQueue
{
public:
    static constexpr size_t kBucketSize = 8192; // anything beyond it is not drawn

    // The other buckets have contexts of their own. A surface with a matrix would break them.
    static constexpr bool IsForMaterials(int bucket)
    {
        return bucket >= 0 && bucket < BUCKET_COUNT &&
               (bucket < BUCKET_TREE_BASES || bucket > BUCKET_SKINNED);
    }

    void Add(int bucket, const RenderQueueEntry& entry)
    {
        if (buckets_[bucket].size() < kBucketSize)
            buckets_[bucket].push_back(entry);
    }
    void Clear();
    std::span<const RenderQueueEntry> Entries(int bucket) const { return buckets_[bucket]; }

    // Each of these draws a bucket with the current device and empties it.

    // Opaque surfaces: few state changes, and front to back where that costs nothing.
    void FlushSorted(int bucket);
    // The same, but draws blended materials with MATERIAL_CUTOUT as cut-outs.
    void FlushSortedCutout(int bucket);
    void FlushBackToFront(int bucket);
    // Leaves and fences: first the solid parts, then the soft edges around them.
    void FlushTwoPass(int bucket);
    // Skinned surfaces.
    void FlushNodeConstant(int bucket);

    // Trees, with the material for their size.
    void FlushWithMaterial(int bucket, Material& material);
    void FlushTintedTwoPass(int bucket, Material& material);
    void FlushSpriteElements(int bucket, Material& material);
    void FlushFarBillboards(int bucket, Material& material);

    // Whatever hides the sun, drawn with other materials: four for plain surfaces, and two for those with
    // holes, which keep their texture.
    void FlushWithOverrides(int bucket, std::span<Material> overrides);
    void FlushWithOverridesKeepTexture(int bucket, std::span<Material> overrides);
    void FlushBillboards(int bucket, Material& material);

private:
    std::array<std::vector<RenderQueueEntry>, BUCKET_COUNT> buckets_;
};
