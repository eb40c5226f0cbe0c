#include "render/render_options.h"

#include <algorithm>

using platform::Filter;

namespace
{
Filter LevelFilter(int option)
{
    return option == 2 ? Filter::Linear : option == 1 ? Filter::Point : Filter::None;
}
} // namespace

void RenderOptions::Reset(int maxAnisotropy)
{
    values_ = kDefaults;
    maxAnisotropy_ = maxAnisotropy;
}

void RenderOptions::Set(int kind, int value)
{
    if (kind < RO_CULL || kind > RO_ANISOTROPY)
        return;
    if (kind == RO_ANISOTROPY)
        value = std::clamp(value, 1, maxAnisotropy_);
    values_[kind] = value;
    if (kind == RO_FILTER && value != FILTER_ANISOTROPIC)
        values_[RO_ANISOTROPY] = 1;
}

int RenderOptions::Get(int kind) const
{
    return kind >= RO_CULL && kind <= RO_ANISOTROPY ? values_[kind] : 0;
}

platform::SamplerState RenderOptions::Sampler(int unit) const
{
    const int filter = values_[RO_FILTER];
    platform::SamplerState sampler;
    sampler.smaller = sampler.larger =
        filter == FILTER_BILINEAR || filter == FILTER_ANISOTROPIC ? Filter::Linear : Filter::Point;
    // Only post-processing uses the last unit, and its textures have no mipmaps.
    sampler.levels = unit == 3 ? Filter::None : LevelFilter(values_[RO_MIPFILTER]);
    sampler.anisotropy = filter == FILTER_ANISOTROPIC ? static_cast<uint8_t>(values_[RO_ANISOTROPY]) : 1;
    return sampler;
}
