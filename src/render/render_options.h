#pragma once

#include "platform/gl_pipeline.h"
#include "render/render_device.h"

#include <array>

// Global settings for all drawing. Materials start from them.
class RenderOptions
{
public:
    void Reset(int maxAnisotropy);
    void Set(int kind, int value);
    int Get(int kind) const; // 0 for an unknown kind

    // A texture unit's default state, before a material or an effect overrides it.
    platform::SamplerState Sampler(int unit) const;

private:
    static constexpr std::array<int, 8> kDefaults{0, 1, 1, 4, 5, 1, 1, 1};

    std::array<int, 8> values_ = kDefaults;
    int maxAnisotropy_ = 1;
};
