#pragma once

#include "render/kdx9_device.h"
#include "support/work_folder.h"

#include <cstdint>
#include <string>

// An off-screen device with a frame buffer of the given size. While it lives, the working folder links to the
// hand-written files of the data set, so that tests use the game's own file names.
class TestDevice
{
public:
    explicit TestDevice(int width = 64, int height = 64, int samples = 0);
    ~TestDevice(); // fails the test if OpenGL reported an error

    KDX9Device* operator->() { return device_.get(); }
    KDX9Device& operator*() { return *device_; }

    void LoadShaders() { device_->LoadShaderList("data/shader/shaderlib_pro.ini", "data/shader/"); }
    // Frames that only keep the game running, and that nobody looks at, spend most of their time on pixels:
    // turn those off.
    void FillImages(bool filled);
    // An ARGB word whose alpha is always 0xFF.
    uint32_t Pixel(int x, int y);
    // An image to look at. The path is relative to the folder that the test program was started in.
    void SavePng(const std::string& fileName);
    // The same for what `draw` draws, while pixels are turned off.
    template <class Draw> void SavePng(const std::string& fileName, Draw draw)
    {
        FillImages(kKeepsImages);
        draw();
        SavePng(fileName);
        FillImages(false);
    }

    // The sanitizer build would save the same images, only more slowly.
#ifdef __SANITIZE_ADDRESS__
    static constexpr bool kKeepsImages = false;
#else
    static constexpr bool kKeepsImages = true;
#endif

private:
    WorkFolder folder_;
    std::unique_ptr<KDX9Device> device_;
};
