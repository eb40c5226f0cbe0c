#pragma once

#include "render/kdx9_device.h"
#include "support/work_folder.h"

#include <cstdint>
#include <string>

// A device without a window that draws into a picture of the given size. While it
// lives the working folder holds the data set's hand-written files, so that tests
// use the game's own names.
class TestDevice
{
public:
    explicit TestDevice(int width = 64, int height = 64, int samples = 0);
    ~TestDevice(); // fails the test when OpenGL noted an error

    KDX9Device* operator->() { return device_.get(); }
    KDX9Device& operator*() { return *device_; }

    void LoadShaders() { device_->LoadShaderList("data/shader/shaderlib_pro.ini", "data/shader/"); }
    // Pictures that only let the game go on, and that nobody sees, cost most of their time in pixels.
    void FillPictures(bool filled);
    // An ARGB word whose alpha is always 0xFF.
    uint32_t Pixel(int x, int y);
    // To look at. The name is relative to the folder that the test program was started in.
    void SavePng(const std::string& fileName);
    // The same for what `draw` leaves, while pictures are not filled.
    template <class Draw> void SavePng(const std::string& fileName, Draw draw)
    {
        FillPictures(kKeepsPictures);
        draw();
        SavePng(fileName);
        FillPictures(false);
    }

    // The build with the checks would leave the same pictures, and take longer over them.
#ifdef __SANITIZE_ADDRESS__
    static constexpr bool kKeepsPictures = false;
#else
    static constexpr bool kKeepsPictures = true;
#endif

private:
    WorkFolder folder_;
    std::unique_ptr<KDX9Device> device_;
};
