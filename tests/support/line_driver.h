#pragma once

#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

// Follows the racing line at a steady pace and presses the reset key when he can't go on: for races
// whose computer drivers are not what is tested.
class LineDriver : public Player
{
public:
    // m/s² that he dares in bends, and m/s on straights
    LineDriver(int index, float grip, float topSpeed = 60.0f)
        : Player(index), grip_(grip), topSpeed_(topSpeed)
    {
    }

    void UpdateFrame(int32_t clock, int ms) override
    {
        const bool wasLocked = controls.locked;
        controls.locked = true; // no keys
        Player::UpdateFrame(clock, ms);
        controls.locked = wasLocked;
        if (!IsOut() && (driverOutMs > 2000 || wayBack.stuckMs > 3000))
            wayBack.Ask(*this, true);
    }

    void UpdateControls(float dt) override
    {
        const AISection* section = progress.section ? progress.section : progress.lastSection;
        if (section)
            Follow(*section);
        controls.Apply(*car, raceClock, dt);
    }

private:
    void Follow(const AISection& from)
    {
        const float speed = progress.motion.groundSpeed;
        const AISection* aim = &from;
        for (float left = 6.0f + 0.4f * speed; left > 0.0f; left -= aim->length)
            aim = aim->next;
        const Vector3 way =
            TransformDirectionInverse(aim->racingPoint - car->body.Position(), car->body.pose);
        controls.steering = std::clamp(std::atan2(way.x, way.z) * 2.5f, -1.0f, 1.0f);

        float allowed = topSpeed_, distance = 0.0f;
        for (const AISection* ahead = &from; distance < 120.0f; ahead = ahead->next)
        {
            const float bend = grip_ * ahead->cornerRadius;
            allowed = std::min(allowed, std::sqrt(bend + 2.0f * 5.0f * distance));
            distance += ahead->length;
        }
        controls.throttle = speed < allowed ? 1.0f : 0.0f;
        controls.brake = speed > allowed + 2.0f ? 1.0f : 0.0f;
    }

    const float grip_, topSpeed_;
};
