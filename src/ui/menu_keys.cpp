#include "ui/menu_keys.h"

#include "audio/sound_system.h"
#include "core/input_manager.h"
#include "core/timer.h"

namespace
{
constexpr uint32_t kFirstRepeatMs = 300, kNextRepeatMs = 200;

// The last arrow pressed, while it is held and a menu keeps asking for it.
struct HeldArrow
{
    int action = -1;
    uint32_t nextMs = 0;
    Timer clock;

    void Press(int pressed)
    {
        clock.Reset();
        action = pressed;
        nextMs = kFirstRepeatMs;
    }

    bool Repeats()
    {
        clock.Tick();
        // Not asked for in a while: the next menu must not continue the repeat.
        const bool forgotten = clock.TotalMs() > nextMs + kNextRepeatMs;
        if (forgotten || !GetInputManager()->IsMenuActionDown(action))
            action = -1;
        if (action < 0 || clock.TotalMs() < nextMs)
            return false;
        nextMs += kNextRepeatMs;
        return true;
    }
} heldArrow;

bool IsArrow(int action)
{
    return action >= CONTROLLER_BUTTON_UP && action <= CONTROLLER_BUTTON_RIGHT;
}
} // namespace

bool IsMenuKeyPressed(int action)
{
    const bool pressed = GetInputManager()->IsMenuActionPressed(action);
    if (pressed && IsArrow(action))
        heldArrow.Press(action);
    return pressed || (action == heldArrow.action && heldArrow.Repeats());
}

bool IsMenuKeyPressed(int action, int sound)
{
    const bool pressed = IsMenuKeyPressed(action);
    if (pressed)
        SoundSystem::PlayMenuSound(sound);
    return pressed;
}

int GetMenuStep(int back, int forward)
{
    const bool ahead = IsMenuKeyPressed(forward);
    return IsMenuKeyPressed(back) ? -1 : ahead;
}

int MoveInMenu(int back, int forward)
{
    const int step = GetMenuStep(back, forward);
    if (step != 0)
        SoundSystem::PlayMenuSound(SoundSystem::MENUSFX_MOVE);
    return step;
}
