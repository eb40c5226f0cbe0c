#include "support/device.h"

#include "core/file.h"
#include "platform/gl_pipeline.h"
#include "support/png.h"

#include <epoxy/gl.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <stdexcept>

TestDevice::TestDevice(int width, int height, int samples) : device_(std::make_unique<KDX9Device>())
{
    std::filesystem::create_directory_symlink(DATA_FOLDER, "data");
    DisplayMode mode;
    mode.width = width;
    mode.height = height;
    if (!device_->Open("test", mode, 0, samples,
                       DEVICE_OFF_SCREEN | DEVICE_WINDOWED | DEVICE_PIXEL_CONSTANTS))
        throw std::runtime_error("no off-screen OpenGL 4.5 on this machine");
}

TestDevice::~TestDevice()
{
    FillImages(true); // for the next device, too
    if (const char* error = platform::GlPipeline::TakeError())
        ADD_FAILURE() << "OpenGL error: " << error;
}

void TestDevice::FillImages(bool filled)
{
    (filled ? glDisable : glEnable)(GL_RASTERIZER_DISCARD);
    // Discarding does not stop blits of whole buffers, which cost as much as the drawing.
    static const auto copy = epoxy_glBlitNamedFramebuffer;
    epoxy_glBlitNamedFramebuffer =
        filled ? copy : [](GLuint, GLuint, int, int, int, int, int, int, int, int, GLbitfield, GLenum) {};
}

uint32_t TestDevice::Pixel(int x, int y)
{
    return device_->ReadBackBuffer().at(static_cast<size_t>(y) * device_->screenWidth + x) | 0xFF000000;
}

void TestDevice::SavePng(const std::string& fileName)
{
    if (!kKeepsImages)
        return;
    const std::vector<uint32_t> pixels = device_->ReadBackBuffer();
    EXPECT_NE(std::ranges::adjacent_find(pixels, std::not_equal_to()), pixels.end())
        << fileName << " is empty";
    const Bytes png = EncodePng(device_->screenWidth, device_->screenHeight, pixels);
    const std::filesystem::path path = folder_.StartFolder() / fileName;
    std::filesystem::create_directories(path.parent_path());
    ASSERT_TRUE(KCORE::WriteWholeFile(path.string(), png));
}
