#include "game/frame_capture.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "core/format_text.h"
#include "render/render_device.h"

#include <filesystem>

namespace
{
std::tm LocalTime()
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

// "Rallion2__2026_05_01__18_30_00"
std::string NameFor(const std::tm& time)
{
    return FormatText("Rallion2__%d_%02d_%02d__%02d_%02d_%02d", time.tm_year + 1900, time.tm_mon + 1,
                      time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec);
}

// Failing to save an image does not stop the game.
void Save(const char* folder, const std::string& name)
{
    std::error_code ignored;
    std::filesystem::create_directory(folder, ignored);
    GetRenderDevice()->SaveScreenshot(FormatText("%s/%s.bmp", folder, name.c_str()));
}
} // namespace

void FrameCapture::RequestScreenshot(bool withOverlays)
{
    if (!IsIdle())
        return;
    withOverlays_ = withOverlays;
    if (!withOverlays)
        Send(EVENT_SCREENSHOT);
    screenshotRequested_ = true;
}

void FrameCapture::ForgetScreenshot()
{
    screenshotRequested_ = false;
}

void FrameCapture::StartFilm(int framesPerSecond, bool withOverlays)
{
    if (!IsIdle())
        return;
    withOverlays_ = withOverlays;
    if (!withOverlays)
        Send(EVENT_SCREENSHOT);
    framesPerSecond_ = framesPerSecond == 100 ? 100 : 25;
    frame_ = 1;
    filmStart_ = LocalTime();
    filming_ = true;
}

void FrameCapture::StopFilm()
{
    if (!filming_)
        return;
    filming_ = false;
    if (!withOverlays_)
        Post(EVENT_SCREENSHOT_DONE);
}

void FrameCapture::OnFrameShown()
{
    if (filming_)
        Save("RecordedVideos", NameFor(filmStart_) + FormatText("-%05d", frame_++));
    if (!screenshotRequested_)
        return;
    Save("Screenshots", NameFor(LocalTime()));
    screenshotRequested_ = false;
    if (!withOverlays_)
        Post(EVENT_SCREENSHOT_DONE);
}
