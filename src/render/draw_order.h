#pragma once

#include "core/radix_sort.h"
#include "render/material.h"
#include "render/render_queue.h"

#include <numeric>
#include <span>
#include <vector>

// Entries in drawing order.
using DrawRun = std::span<const RenderQueueEntry* const>;

// Sorts the entries of one bucket. Sorts are stable, so the last one has the highest priority.
class DrawOrder
{
public:
    explicit DrawOrder(std::span<const RenderQueueEntry> entries) : entries_(entries), order_(entries.size())
    {
        std::iota(order_.begin(), order_.end(), 0);
    }

    void SortNearFirst() { SortByDepth(false); }
    void SortFarFirst() { SortByDepth(true); }

    // keyOf: const RenderQueueEntry& -> uint32_t
    template <typename KeyOf> void SortBy(KeyOf keyOf)
    {
        std::vector<uint32_t> keys;
        keys.reserve(order_.size());
        for (uint32_t i : order_)
            keys.push_back(keyOf(entries_[i]));
        RadixSortByUInt(keys, order_);
    }

    // Numbers the materials in their current order, starting at 1, and sorts by a key calculated once for
    // each. keyOf: const Material&, its number -> uint32_t, not 0.
    template <typename KeyOf> void SortByMaterial(KeyOf keyOf)
    {
        std::vector<Material*> met;
        SortBy(
            [&](const RenderQueueEntry& entry) -> uint32_t
            {
                Material* material = entry.surface->material;
                if (!material)
                    return 0;
                if (material->drawOrderKey == 0)
                {
                    met.push_back(material);
                    material->drawOrderKey = keyOf(*material, static_cast<uint32_t>(met.size()));
                }
                return material->drawOrderKey;
            });
        for (Material* material : met)
            material->drawOrderKey = 0;
    }

    std::vector<const RenderQueueEntry*> Take() const
    {
        std::vector<const RenderQueueEntry*> drawn;
        drawn.reserve(order_.size());
        for (uint32_t i : order_)
            drawn.push_back(&entries_[i]);
        return drawn;
    }

private:
    void SortByDepth(bool farFirst)
    {
        std::vector<float> keys;
        keys.reserve(order_.size());
        for (uint32_t i : order_)
            keys.push_back(entries_[i].depth);
        RadixSortByFloat(keys, order_, farFirst);
    }

    std::span<const RenderQueueEntry> entries_;
    std::vector<uint32_t> order_;
};

inline uint32_t BufferNumber(const RenderQueueEntry& entry)
{
    return entry.surface->vertexBuffer ? entry.surface->vertexBuffer->serialNumber : 0;
}

// Splits the entries into the longest runs that `alike` considers equal, and calls draw(DrawRun) for each.
template <typename Alike, typename Draw> void ForEachRun(DrawRun entries, Alike alike, Draw draw)
{
    size_t start = 0;
    for (size_t i = 1; i <= entries.size(); ++i)
        if (i == entries.size() || !alike(*entries[start], *entries[i]))
        {
            draw(entries.subspan(start, i - start));
            start = i;
        }
}
