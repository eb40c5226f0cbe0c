#pragma once

#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

// What the racing line demands from here on.
struct LineAhead
{
    float turn = 0.0f;  // towards the line, in radians to the right
    float speed = 0.0f; // m/s that the next corners allow
};

// Looks this many seconds ahead, and dares `grip` m/s² in corners.
inline LineAhead LookAhead(const Player& player, const AISection& from, float seconds, float grip,
                           float topSpeed)
{
    constexpr float kBraking = 5.0f, kFarthest = 120.0f; // m/s², m
    const AISection* aim = &from;
    for (float left = 6.0f + seconds * player.progress.motion.groundSpeed; left > 0.0f; left -= aim->length)
        aim = aim->next;
    const RigidBody& body = player.car->body;
    const Vector3 way = TransformDirectionInverse(aim->racingPoint - body.Position(), body.pose);
    LineAhead line{std::atan2(way.x, way.z), topSpeed};
    float distance = 0.0f;
    for (const AISection* ahead = &from; distance < kFarthest; ahead = ahead->next)
    {
        line.speed = std::min(line.speed, std::sqrt(grip * ahead->cornerRadius + 2.0f * kBraking * distance));
        distance += ahead->length;
    }
    return line;
}

// A human player without keys: the test sets the controls. Asks for a reset when stuck.
class SteeredPlayer : public Player
{
public:
    using Player::Player;

    void UpdateFrame() override
    {
        const bool wasLocked = controls.locked;
        controls.locked = true;
        Player::UpdateFrame();
        controls.locked = wasLocked;
        if (!IsOut() && (driverOutMs > 2000 || trackReset.stuckMs > 3000))
            trackReset.Ask(*this, true);
    }
};

// Follows the racing line at a steady pace: for races that test something other than computer drivers.
class LineDriver : public SteeredPlayer
{
public:
    // grip: m/s² dared in corners; topSpeed: m/s on straights
    LineDriver(int index, float grip, float topSpeed = 60.0f)
        : SteeredPlayer(index), grip_(grip), topSpeed_(topSpeed)
    {
    }

    void UpdateControls(float dt) override
    {
        if (const AISection* section = progress.section ? progress.section : progress.lastSection)
        {
            const LineAhead line = LookAhead(*this, *section, 0.4f, grip_, topSpeed_);
            const float speed = progress.motion.groundSpeed;
            controls.steering = std::clamp(2.5f * line.turn, -1.0f, 1.0f);
            controls.throttle = speed < line.speed ? 1.0f : 0.0f;
            controls.brake = speed > line.speed + 2.0f ? 1.0f : 0.0f;
        }
        controls.Apply(*car, raceClock, dt);
    }

private:
    const float grip_, topSpeed_;
};
