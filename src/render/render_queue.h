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
    // What the bucket needs beside the surface: its world matrix (null for surfaces that are
    // in the world's space already), the BonePalette in BUCKET_SKINNED, the TrackLodObject in
    // BUCKET_TREE_ELEMENTS, and in BUCKET_TREE_BILLBOARDS the Billboard, which has no surface.
    const void* context;
    float depth;        // along the camera's forward axis
    uint32_t parameter; // the draw word, or a colour for trees
};

// What one view has to draw. Every visible object first puts its surfaces into buckets;
// then the buckets are flushed one by one, each in the way that suits its contents.
class RenderQueue
{
public:
    static constexpr size_t kBucketSize = 8192; // what comes after that is not drawn

    // The others have contexts of their own, and surfaces with a matrix would break them.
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

    // Each draws a bucket with the current device and leaves it empty.

    // Opaque surfaces: few changes of state, and front to back where that is free.
    void FlushSorted(int bucket);
    // The same, with blended materials that can (flag 0x2000) drawn as cut-outs.
    void FlushSortedCutout(int bucket);
    void FlushBackToFront(int bucket);
    // Leaves and fences: first what is solid, then the soft edges around it.
    void FlushTwoPass(int bucket);
    // Surfaces with bones.
    void FlushNodeConstant(int bucket);

    // Trees, with the materials of their class.
    void FlushWithMaterial(int bucket, Material& material);
    void FlushTintedTwoPass(int bucket, Material& material);
    void FlushSpriteElements(int bucket, Material& material);
    void FlushFarBillboards(int bucket, Material& material);

    // What hides the sun, drawn with other materials in place of the surfaces' own: four, and
    // two for surfaces with holes, which lend them their texture.
    void FlushWithOverrides(int bucket, std::span<Material> overrides);
    void FlushWithOverridesKeepTexture(int bucket, std::span<Material> overrides);
    void FlushBillboards(int bucket, Material& material);

private:
    std::array<std::vector<RenderQueueEntry>, BUCKET_COUNT> buckets_;
};
