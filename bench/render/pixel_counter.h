#pragma once

#include "render/kdx9_device.h"

#include <array>
#include <vector>

// The game's device, which also counts the pixels that it draws. Without a graphics card they
// tell how much one has to do.
class PixelCounter : public KDX9Device
{
public:
    PixelCounter(int width, int height);

    struct Picture
    {
        int draws, triangles;
        double solid, blended; // screens
        double prepared;       // the same, for textures that are drawn on the way
    };
    // Between them lies one picture. All others are drawn without filling, which takes a processor long.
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
        BLENDED, // and all that is drawn without a material: sprites
        PREPARED,
        KINDS,
    };
    void Count(Kind kind);

    std::array<std::vector<unsigned>, KINDS> queries_;
    bool isCounting_ = false, isAsked_ = false; // a question is open
    bool isPreparing_ = false;
};
