#include "frontend/gui.h"

#include "app/button_text.h"
#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/fonts.h"
#include "career/save_flow.h"
#include "core/file.h"
#include "core/input_manager.h"
#include "render/render_device.h"
#include "render/screen.h"
#include "script/fsm.h"
#include "script/script_host.h"
#include "ui/menu_keys.h"
#include "ui/window_painter.h"

#include <utility>

namespace
{
constexpr const char* kStartScript = "data/scripts/main.ked";

// What menus call the game's fonts.
constexpr std::pair<const char*, const char*> kFontResources[] = {
    {"SystemFont", "FontSmall"},  {"FontTiny", "FontTiny"},
    {"FontSmall", "FontSmall"},   {"FontSmallNumbers", "FontSmallNumbers"},
    {"FontMedium", "FontMedium"}, {"FontLarge", "FontLarge"},
    {"FontTitle", "Title"},       {"FontRank", "FontRank"},
    {"HUDNumbers", "FontHuge"},
};

// What windows hear, whoever pressed it on whatever device.
constexpr int kWindowKeys[] = {
    CONTROLLER_BUTTON_X,    CONTROLLER_BUTTON_START, CONTROLLER_BUTTON_SELECT, CONTROLLER_BUTTON_UP,
    CONTROLLER_BUTTON_DOWN, CONTROLLER_BUTTON_LEFT,  CONTROLLER_BUTTON_RIGHT,
};

constexpr int kLayers = 7;

// The game flow asks the front end to close, and goes on when it has.
int OnGuiEvent(const GameEvent* event, void*)
{
    if (event->id == EVENT_FRONTEND_CLOSE)
        GetEventManager()->PostEvent({.id = EVENT_FRONTEND_CLOSED});
    return 0;
}
} // namespace

GUI::GUI(SaveFlow& saveFlow)
    : material(PlainMaterial()), saveFlow_(saveFlow),
      scripts_(
          [this](ScriptState& scripts)
          {
              ClassBind::BindGlobal(scripts.Interpreter(), *this, {Methods()});
              SetConstants(scripts.Interpreter(), nullptr, Constants());
          })
{
    GetEventManager()->AddListener(OnGuiEvent, EVENTTYPE_MENU, nullptr);
    LoadButtonGlyphs();
    for (const auto& [name, font] : kFontResources)
        if (BitmapFont* found = GetFonts()->FindFont(font))
            GetWindowManager()->MakeFont(name, *found);
}

GUI::~GUI()
{
    ForgetButtonGlyphs();
    GetEventManager()->RemoveListener(OnGuiEvent);
}

void GUI::ScriptInit()
{
    KUTIL::StartModificationCheck(&dataCheck_);
    for (const char* path : {"data/Database/Rallion2.db", "Data/Global/Dynamics/Dynamic_Objects.ked",
                             "Data/Global/Dynamics/Surfaces.ked"})
        KUTIL::AddModificationCheckFile(&dataCheck_, path);
    lua_State* state = GetScriptHost()->GetState()->Interpreter();
    *static_cast<SHA1Context**>(lua_newuserdata(state, sizeof(SHA1Context*))) = &dataCheck_;
    lua_setglobal(state, "CCtxt");

    if (KCORE::File::Exists(kStartScript))
        GetScriptHost()->RunFile(kStartScript);
    GetWindowManager()->EnterMenu();
}

void GUI::Update(uint32_t gameStepMs)
{
    if (attractFilm.IsRunning())
        return attractFilm.Update();
    FSM::UpdateAll(static_cast<float>(gameStepMs) * 0.001f);
    UpdateWindows(gameStepMs);
    UpdateScenes(gameStepMs, false);
    map_.Update(gameStepMs);
    saveFlow_.systemData.Update();
}

// Keys that no window has asked for are those of the race's choice.
void GUI::UpdateWindows(uint32_t gameStepMs)
{
    WindowManager& windows = *GetWindowManager();
    if (windows.GetFocus() != &windows.GetRoot())
    {
        for (const int key : kWindowKeys)
            if (IsMenuKeyPressed(key))
                windows.PostKey(key);
    }
    else
    {
        if (IsMenuKeyPressed(CONTROLLER_BUTTON_SELECT))
            GetEventManager()->PostEvent({.id = EVENT_QUIT}, true);
        choice_.Update();
    }
    windows.Update(gameStepMs);
}

// The car stands in front of the first layer of windows and behind all others.
void GUI::Render(uint32_t)
{
    if (attractFilm.IsRunning())
        return attractFilm.Draw();
    background.Draw();
    ShowPadButtons(GetInputManager()->lastAnsweringController > 0);
    DrawWindows(0, 0);
    DrawCar();
    choice_.Draw();
    DrawWindows(1, kLayers - 1);
}

void GUI::DrawWindows(int first, int last)
{
    RenderDevice& device = *GetRenderDevice();
    const WindowManager& windows = *GetWindowManager();
    device.Begin2D();
    for (int layer = first; layer <= last; ++layer)
    {
        GetWindowManager()->DrawLayer(layer);
        if (layer != 1)
            continue;
        WindowPainter painter(material, layer, windows.globalAlpha, windows.GetTime());
        map_.Draw(painter);
    }
    device.End2D();
}
