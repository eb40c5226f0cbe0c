#include "frontend/menu_background.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "render/image.h"
#include "render/render_device.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr float kFadeMs = 300.0f;
} // namespace

std::string MenuBackground::ForScreen(const std::string& file)
{
    constexpr float kWide = 1.5f; // between 4:3 and 16:9
    const RenderDevice& device = *GetRenderDevice();
    const size_t ending = std::min(file.rfind('.'), file.size());
    const std::string wide = file.substr(0, ending) + "_wide" + file.substr(ending);
    const float aspect = static_cast<float>(device.screenWidth) / static_cast<float>(device.screenHeight);
    return aspect > kWide && KCORE::File::Exists(wide) ? wide : file;
}

void MenuBackground::Want(const Backdrop& backdrop)
{
    if (backdrop == wanted_)
        return;
    wanted_ = backdrop;
    // The image is read while the old one fades out. A read for any other image is useless by then.
    const auto isKept = [this](const Slot& slot) { return slot.file == wanted_.file; };
    if (wanted_.kind != PICTURE || std::ranges::any_of(slots_, isKept))
        fetch_.Cancel();
    else if (fetched_ != wanted_.file || !fetch_.IsReading())
        fetch_.Start(fetched_ = wanted_.file);
}

void MenuBackground::Clear()
{
    film_.Close();
    fetch_.Cancel();
    shown_ = wanted_ = {};
    brightness_ = 0.0f;
}

void MenuBackground::Update(uint32_t ms, bool isMenuChanging)
{
    fetch_.Poll();
    if (shown_.kind == NOTHING)
        brightness_ = 0.0f;
    if (shown_ != wanted_ && brightness_ == 0.0f && !Load(isMenuChanging))
        return;
    const bool isGoing = shown_ != wanted_ || (shown_.kind == FILM && isMenuChanging);
    const float step = static_cast<float>(ms) / kFadeMs;
    brightness_ = std::clamp(brightness_ + (isGoing ? -step : step), 0.0f, 1.0f);
    if (shown_.kind == FILM && brightness_ > 0.0f)
        film_.Poll();
}

bool MenuBackground::Load(bool isMenuChanging)
{
    // Opening a film takes too long while menus change.
    if (wanted_.kind == FILM && isMenuChanging)
        return false;
    if (wanted_.kind == PICTURE && !LoadPicture())
        return false;
    film_.Close();
    if (wanted_.kind == FILM && film_.Open(wanted_.file, AviPlayer::LOOP | AviPlayer::NO_SOUND))
        film_.Start();
    shown_ = wanted_;
    return true;
}

// Loads it into the first slot.
bool MenuBackground::LoadPicture()
{
    if (slots_[0].file == wanted_.file)
        return true;
    if (slots_[1].file != wanted_.file)
    {
        if (fetch_.IsReading())
            return false;
        Image image;
        if (!image.LoadTGAFromMemory(fetch_.Data()))
            FatalError("%s: expected an image", wanted_.file.c_str());
        slots_[1].picture.Reload(image);
        slots_[1].file = wanted_.file;
    }
    std::swap(slots_[0], slots_[1]);
    return true;
}

void MenuBackground::Draw()
{
    if (shown_.kind == PICTURE)
        slots_[0].picture.Draw(brightness_);
    else
        DrawOver(brightness_);
}

void MenuBackground::DrawOver(float alpha)
{
    const uint32_t colour = static_cast<uint32_t>(std::lrint(alpha * 255.0f)) << 24 | 0xFFFFFF;
    if (shown_.kind == PICTURE)
        slots_[0].picture.DrawColoured(colour);
    const RenderDevice& device = *GetRenderDevice();
    if (shown_.kind == FILM)
        film_.Draw({static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)}, {},
                   BLEND_ALPHA, colour);
}
