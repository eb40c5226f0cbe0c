#pragma once

#include "platform/gl_pipeline.h"
#include "render/render_device.h"

#include <array>

// What the whole program asks of all drawing. Materials start from it.
class RenderOptions
{
public:
    void Reset(int maxAnisotropy);
    void Set(int kind, int value);
    int Get(int kind) const; // 0 for a kind that does not exist

    // How a texture unit reads, before a material or an effect says more.
    platform::SamplerState Sampler(int unit) const;

private:
    static constexpr std::array<int, 8> kDefaults{0, 1, 1, 4, 5, 1, 1, 1};

    std::array<int, 8> values_ = kDefaults;
    int maxAnisotropy_ = 1;
};
