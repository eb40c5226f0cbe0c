#pragma once

#include "core/input_manager.h"
#include "core/keyboard_controller.h"
#include "platform/events.h"
#include "support/line_driver.h"

// Presses a key and lets it go, as a window tells it.
inline void TapKey(int key)
{
    for (const auto kind : {platform::Event::Kind::KeyDown, platform::Event::Kind::KeyUp})
        GetInputManager()->OnEvent({.kind = kind, .key = static_cast<uint8_t>(key)});
}

// Presses a key of the player's own bindings, or lets it go.
inline void HoldKey(int control, bool isDown)
{
    KeyboardController& keys = GetInputManager()->GetKeyboard();
    const int key = keys.GetBoundKey(keys.RowOf(control));
    if (isDown != keys.IsKeyDown(key))
        isDown ? keys.OnKeyDown(key, false) : keys.OnKeyUp(key);
}

// Keys towards the racing line, not too fast for its bends; R when nothing goes on.
inline void DriveByKeys(const Player& you)
{
    const AISection* from = you.progress.section ? you.progress.section : you.progress.lastSection;
    if (!from)
        return;
    const LineAhead line = LookAhead(you, *from, 0.5f, 7.5f, 45.0f);
    const float speed = you.progress.motion.groundSpeed;
    const float wanted = 2.2f * line.turn, now = you.controls.steering;
    HoldKey(CONTROL_STEER_LEFT, wanted < now - 0.08f);
    HoldKey(CONTROL_STEER_RIGHT, wanted > now + 0.08f);
    HoldKey(CONTROL_ACCELERATE, speed < line.speed);
    HoldKey(CONTROL_BRAKE, speed > line.speed + 2.0f);
    HoldKey(CONTROL_RESET, you.wayBack.isOffered && you.raceClock / 100 % 2 == 0);
}
