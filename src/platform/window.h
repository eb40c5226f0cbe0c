#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform
{
// What the machine draws with.
struct AdapterInfo
{
    std::string name;
    std::string vendor;
    int maxTextureSize = 0;
    int maxAnisotropy = 1;
    bool blockCompression = false; // DXT1, DXT3 and DXT5
    std::vector<int> sampleCounts; // for smooth edges, without 1
    int constantSlots = 1;         // for `GlConstants`
};

struct ScreenSize
{
    int width = 0;
    int height = 0;
    int refreshRate = 0;
};

struct WindowParams
{
    std::string caption;
    int width = 640;
    int height = 480;
    bool fullScreen = false;
    int refreshRate = 0;      // of the full screen, in Hz; 0: the desktop's
    bool borderless = false;  // covers the desktop without taking it over
    bool queuesFrames = true; // the next picture may be drawn before the last one is shown
    bool hidden = false;
    bool offScreen = false; // a drawing context alone: no window, and no display needed
    int iconWidth = 0;
    std::vector<uint32_t> icon{}; // ARGB words, the top row first
};

// A window that can be drawn into with OpenGL 4.5, or only the drawing context.
class Window
{
public:
    // Null when the machine has no display or no such OpenGL. The new context is current.
    static std::unique_ptr<Window> Open(const WindowParams& params);
    virtual ~Window() = default;

    virtual ScreenSize Size() const = 0; // in pixels
    // Shows what was drawn into the window. False when the card lost its contents.
    virtual bool Swap() = 0;
    virtual bool IsOffScreen() const = 0;

    static bool HasDisplay();
    static ScreenSize DesktopSize();
    // What the display can switch to; empty without one.
    static std::vector<ScreenSize> ScreenSizes();
    // The adapter of the current context, or of one that is made for the question and goes again.
    static AdapterInfo DescribeAdapter();
    static std::optional<AdapterInfo> Probe(bool offScreen);
};
} // namespace platform
