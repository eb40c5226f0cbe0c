#include "app/application_window.h"

#include "core/input_manager.h"
#include "platform/events.h"
#include "render/render_device.h"

bool AppWindow::PumpMessages(bool wait)
{
    platform::Event event;
    for (;;)
    {
        if (platform::PollEvent(event))
            Handle(event);
        else if (wait && !windowActive && !quit)
            platform::WaitForEvent();
        else
            break;
    }
    ShowState();
    return !quit;
}

void AppWindow::Handle(const platform::Event& event)
{
    using Kind = platform::Event::Kind;
    switch (event.kind)
    {
    case Kind::Close:
        quit = true;
        break;
    case Kind::WindowShown:
    case Kind::WindowHidden:
        windowActive = event.kind == Kind::WindowShown;
        break;
    case Kind::WindowUncovered:
        // A screen that stays up for seconds is drawn only once, so show it again.
        if (RenderDevice* device = GetRenderDevice())
            device->Present();
        break;
    default:
        if (InputManager* input = GetInputManager())
            input->OnEvent(event);
    }
}

void AppWindow::ShowState() const
{
    RenderDevice* device = GetRenderDevice();
    if (device)
        device->active = windowActive;
    // The game has no use for a mouse, only the dialogs before it.
    platform::ShowCursor(!(windowActive && device && device->open));
}

AppWindow& GetAppWindow()
{
    static AppWindow window;
    return window;
}
