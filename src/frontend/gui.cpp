#include "frontend/gui.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "career/save_flow.h"
#include "core/file.h"
#include "render/render_device.h"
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

GUI::GUI(SaveFlow& saveFlow) : saveFlow_(saveFlow)
{
    material.shaderIndex = 16; // vertex colours only
    material.blendMode = 1;
    GetEventManager()->AddListener(OnGuiEvent, EVENTTYPE_MENU, nullptr);
    if (KCORE::File::Exists(kBackground) &&
        background_.Open(kBackground, AviPlayer::LOOP | AviPlayer::NO_SOUND))
        background_.Start();
}

GUI::~GUI()
{
    GetEventManager()->RemoveListener(OnGuiEvent);
}

void GUI::ScriptInit()
{
    if (KCORE::File::Exists(kStartScript))
        GetScriptHost()->RunFile(kStartScript);
}

void GUI::Update(uint32_t)
{
    saveFlow_.UpdateSystemDataOperation();
}

void GUI::Render(uint32_t)
{
    if (!background_.IsOpen())
        return;
    const RenderDevice* device = GetRenderDevice();
    background_.Poll();
    background_.Draw({static_cast<float>(device->screenWidth), static_cast<float>(device->screenHeight)}, {},
                     0, 0xFFFFFFFF);
}
