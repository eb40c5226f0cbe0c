#include "frontend/attract_film.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/settings.h"
#include "app/version_info.h"
#include "core/input_manager.h"
#include "frontend/menu_background.h"
#include "render/render_device.h"

namespace
{
constexpr const char* kAttractFilm = "data/video/attra";

bool IsAnyKeyPressed()
{
    for (int action = CONTROLLER_BUTTON_A; action <= CONTROLLER_BUTTON_RIGHT_TRIGGER; ++action)
        if (GetInputManager()->IsMenuActionPressed(action))
            return true;
    return false;
}

void ShowBlack()
{
    RenderDevice& device = *GetRenderDevice();
    if (!device.BeginScene(0.0f))
        return;
    device.Clear(0, 1.0f, CLEAR_COLOUR);
    device.EndScene();
    device.Present();
}
} // namespace

std::string FilmFile(const std::string& name)
{
    const bool isOther = GetSettings().productVersion == VERSION_GERMANY && name.starts_with(kAttractFilm);
    return MenuBackground::ForScreen(name + (isOther ? "gnl.avi" : "inl.avi"));
}

void PlayFilm(const std::string& name, bool isMusicWanted)
{
    // The display is double-buffered, so both buffers are cleared.
    ShowBlack();
    ShowBlack();
    Send(EVENT_MUSIC_STOP);
    AviPlayer film;
    if (film.Open(FilmFile(name)))
        film.PlayFullScreen();
    if (isMusicWanted)
        Send(EVENT_MUSIC_PLAY_TITLE);
}

void AttractFilm::Start()
{
    if (isRunning_)
        return;
    if (!film_.Open(FilmFile(kAttractFilm)))
    {
        Post(EVENT_MENU_ATTRACT_END);
        return;
    }
    // Otherwise both would play at once.
    Send(EVENT_MUSIC_STOP);
    film_.Start();
    isRunning_ = true;
}

void AttractFilm::End()
{
    if (!isRunning_)
        return;
    isRunning_ = false;
    film_.Close();
    Post(EVENT_MENU_ATTRACT_END);
    Post(EVENT_MUSIC_PLAY_TITLE);
    Post(EVENT_GAMEFLOW_RESET_TIMER_AFTER_ATTRACT);
}

void AttractFilm::Update()
{
    if (isRunning_ && (IsAnyKeyPressed() || !film_.Poll()))
        End();
}

void AttractFilm::Draw()
{
    const RenderDevice& device = *GetRenderDevice();
    film_.Draw({static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)}, {},
               BLEND_OFF, 0xFFFFFFFF);
}
