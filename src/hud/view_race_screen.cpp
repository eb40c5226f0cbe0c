/*
 * Draws the screen for watching other cars and turns its keys into camera changes. The camera
 * manager's first entry is the shared state: the keys change the car or view there, and drawing
 * reads the watched player back from it, so the name plate follows the camera. The help texts are
 * measured on each draw, which decides whether they need one row or two.
 */
#include "hud/view_race_screen.h"

#include "app/event_manager.h"
#include "app/phrases.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "camera/camera_manager.h"
#include "core/controller.h"
#include "core/wide_text.h"
#include "hud/race_watcher.h"
#include "race/game_mode.h"
#include "race/race_session.h"
#include "ui/menu_keys.h"
#include "vehicle/player.h"

#include <array>

namespace
{
CameraEntry& FirstView()
{
    return GetCameraManager()->GetEntry(0);
}

// Puts three spaces between the pairs but none before the first, so two pairs give key, phrase,
// three spaces, key, phrase.
std::u16string Help(std::initializer_list<std::pair<std::u16string_view, int>> keys)
{
    std::u16string text;
    for (const auto& [key, phrase] : keys)
        text.append(text.empty() ? u"" : u"   ").append(key) += Translator::Lookup(phrase);
    return text;
}
} // namespace

ViewRaceScreen::ViewRaceScreen(const MenuRace& race) : race_(race)
{
    // The registry gets the addresses of the three pointers. They start out null and are
    // dereferenced unchecked when drawing, so the load has to come before the first draw.
    const SpriteSheetRegistry::Request pictures[] = {{"ingame_cam_player_str", &plate_},
                                                     {"ingame_cam_player_ang", &plateEnd_},
                                                     {"ingame_results_buttons_str", &helpBar_}};
    GetSpriteSheetRegistry()->Load("data/menu", "backdrops3", pictures);
}

void ViewRaceScreen::Enter()
{
    InGameScreen::Enter();
    FirstView().ShowTrackCamera(fromTrack_);
}

void ViewRaceScreen::HandleKeys()
{
    // The screen stays locked until the menu removes it, or the same key press would also end the pause.
    if (IsMenuKeyPressed(CONTROLLER_BUTTON_SELECT, SoundSystem::MENUSFX_BACK))
        return Post(EVENT_VIEW_RACE_CLOSED);
    if (IsMenuKeyPressed(CONTROLLER_BUTTON_X, SoundSystem::MENUSFX_SELECT))
    {
        // The flag has to change together with the camera, because the next Enter restores the
        // view from the flag alone.
        fromTrack_ = !fromTrack_;
        ShowNextCamera(FirstView());
    }
    if (const int step = MoveInMenu(CONTROLLER_BUTTON_LEFT, CONTROLLER_BUTTON_RIGHT))
        ShowNextPlayer(FirstView(), race_.session.Players(), step,
                       [this](const Player& player)
                       {
                           // A player without a score entry is turned down as well, not only those
                           // who have finished or are out.
                           const PlayerScore* score = race_.mode.FindScore(player.index);
                           return score && !score->IsFinished() && !score->IsOut();
                       });
}

void ViewRaceScreen::DrawContents(MenuCanvas& canvas, int)
{
    constexpr float kHelpBar = 379.0f, kHelp = 384.0f, kRow = 37.0f, kEdge = 11.0f, kText = 10.0f;
    constexpr int kChosenColour = 33, kPlainColour = 34;
    const ScreenCanvas::Text look{FONT_MEDIUM, GetPaletteColour(kPlainColour, opacity_)};
    const std::array help{Help({{u"#PREV#", PHRASE_WATCH_PREVIOUS}, {u"#NEXT#", PHRASE_WATCH_NEXT}}),
                          Help({{u"#EXTRA#", PHRASE_CAMERA}}), Help({{u"#BACK#", PHRASE_WATCH_BACK}})};
    const auto widthOf = [&](int i) { return canvas.MeasureWithKeys(look, help[i]).width; };
    const float gap = 2 * kEdge;
    // The sum stands for an 11 unit margin at both ends and two gaps of 22. On a canvas 640 wide,
    // the three texts fit in one row if they take up to 574 together.
    const bool fits = widthOf(0) + widthOf(1) + widthOf(2) + 2 * gap <= canvas.width - gap;

    const Player& watched = *FirstView().GetPlayer();
    const PlayerScore* score = race_.mode.FindScore(watched.index);
    // A watched player without a score is shown with position 0.
    const std::u16string name =
        FormatWide(u"%d. %s", score ? score->position : 0, std::u16string_view(watched.name));
    // The plate sits on top of the help: at 342 above one row, at 305 above two.
    const float plateY = kHelpBar - kRow * (fits ? 1 : 2);
    const float plateWidth = canvas.WidthOf(look, name) + 2 * kText;
    // Only the plate's body is stretched to the name. The end piece follows at its own width, so
    // its shape stays undistorted.
    canvas.Stretch(plate_, 0.0f, plateY, plateWidth, plate_->Current().height, opacity_);
    canvas.Stretch(plateEnd_, plateWidth, plateY, plateEnd_->Current().width, plateEnd_->Current().height,
                   opacity_);
    canvas.Write({FONT_MEDIUM, GetPaletteColour(kChosenColour, opacity_)}, kText, plateY + 6.0f, name);

    // Runs once at 379 if everything fits, otherwise at 342 and 379.
    for (float y = fits ? kHelpBar : kHelpBar - kRow; y <= kHelpBar; y += kRow)
        canvas.Stretch(helpBar_, 0.0f, y, canvas.width, helpBar_->Current().height, opacity_);
    // With two rows, the first text has the upper row to itself and the second starts at the left
    // edge below it. The third then follows the second, while in a single row it is aligned to the
    // right edge.
    const float second = fits ? kEdge + widthOf(0) + gap : kEdge;
    canvas.WriteWithKeys(look, kEdge, fits ? kHelp : kHelp - kRow, help[0]);
    canvas.WriteWithKeys(look, second, kHelp, help[1]);
    canvas.WriteWithKeys(look, fits ? canvas.width - kEdge - widthOf(2) : second + widthOf(1) + gap, kHelp,
                         help[2]);
}
