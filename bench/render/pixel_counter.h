#pragma once

#include "render/kdx9_device.h"

#include <array>
#include <vector>

// The game's device, which also counts the pixels it draws. Without a graphics card, that shows how much work
// one would have.
class PixelCounter : public KDX9Device
{
public:
    PixelCounter(int width, int height);

    struct Picture
    {
        int draws, triangles;
        double solid, blended; // in screens
        double prepared;       // the same, for textures rendered along the way
    };
    // They enclose one frame. All others skip filling, which is slow on a CPU.
    void Begin();
    Picture End();

    int BeginMaterial(Material* material) override;
    void EndMaterial() override;
    void PushRenderTarget() override;
    void PopRenderTarget() override;

private:
    enum Kind
    {
        SOLID,
        BLENDED, // plus everything drawn without a material: sprites
        PREPARED,
        KINDS,
    };
    void Count(Kind kind);

    std::array<std::vector<unsigned>, KINDS> queries_;
    bool isCounting_ = false, isAsked_ = false; // a query is active
    bool isPreparing_ = false;
};
