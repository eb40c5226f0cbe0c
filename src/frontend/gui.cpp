#include "frontend/gui.h"

#include "app/button_text.h"
#include "app/event_ids.h"
#include "app/event_manager.h"
#include "career/save_flow.h"
#include "core/file.h"
#include "core/input_manager.h"
#include "render/render_device.h"
#include "render/screen.h"
#include "script/fsm.h"
#include "script/script_host.h"

namespace
{
constexpr const char* kStartScript = "data/scripts/main.ked";
constexpr const char* kBackground = "data/video/menu_background.avi";

// The game flow asks the front end to close, and goes on when it has.
int OnGuiEvent(const GameEvent* event, void*)
{
    if (event->id == EVENT_FRONTEND_CLOSE)
        GetEventManager()->PostEvent({.id = EVENT_FRONTEND_CLOSED});
    return 0;
}
} // namespace

GUI::GUI(SaveFlow& saveFlow) : material(PlainMaterial()), saveFlow_(saveFlow)
{
    GetEventManager()->AddListener(OnGuiEvent, EVENTTYPE_MENU, nullptr);
    LoadButtonGlyphs();
    if (KCORE::File::Exists(kBackground) &&
        background_.Open(kBackground, AviPlayer::LOOP | AviPlayer::NO_SOUND))
        background_.Start();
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
}

void GUI::Update(uint32_t gameStepMs)
{
    FSM::UpdateAll(static_cast<float>(gameStepMs) * 0.001f);
    if (GetInputManager()->IsMenuActionPressed(CONTROLLER_BUTTON_SELECT))
        GetEventManager()->PostEvent({.id = EVENT_QUIT}, true);
    choice_.Update();
    saveFlow_.systemData.Update();
}

void GUI::Render(uint32_t)
{
    const RenderDevice& device = *GetRenderDevice();
    const float width = static_cast<float>(device.screenWidth),
                height = static_cast<float>(device.screenHeight);
    if (background_.IsOpen())
    {
        background_.Poll();
        background_.Draw({width, height}, {}, 0, 0xFFFFFFFF);
    }
    ShowPadButtons(GetInputManager()->lastAnsweringController > 0);
    choice_.Draw();
}
