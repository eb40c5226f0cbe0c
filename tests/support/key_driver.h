#pragma once

#include "core/input_manager.h"
#include "core/keyboard_controller.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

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
    const float speed = you.progress.motion.groundSpeed;
    const AISection* aim = from;
    for (float left = 6.0f + 0.5f * speed; left > 0.0f; left -= aim->length)
        aim = aim->next;
    const Matrix4& pose = you.car->body.pose;
    const Vector3 way = TransformDirectionInverse(aim->racingPoint - pose.Translation(), pose);
    const float wanted = std::atan2(way.x, way.z) * 2.2f, now = you.controls.steering;
    float allowed = 45.0f, distance = 0.0f;
    for (const AISection* ahead = from; distance < 100.0f; ahead = ahead->next)
    {
        allowed = std::min(allowed, std::sqrt(7.5f * ahead->cornerRadius + 10.0f * distance));
        distance += ahead->length;
    }
    HoldKey(CONTROL_STEER_LEFT, wanted < now - 0.08f);
    HoldKey(CONTROL_STEER_RIGHT, wanted > now + 0.08f);
    HoldKey(CONTROL_ACCELERATE, speed < allowed);
    HoldKey(CONTROL_BRAKE, speed > allowed + 2.0f);
    HoldKey(CONTROL_RESET, you.wayBack.isOffered && you.raceClock / 100 % 2 == 0);
}
