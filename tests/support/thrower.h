#pragma once

#include "app/event_ids.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>

// Drives straight up the ramp of a stunt and leaves the car where and at the angle that `next` says.
class Thrower : public Player
{
public:
    struct Throw
    {
        float before = 5.0f; // m from the edge
        float power = 0.5f;  // share of the angle's range, 0 to 1
        float speed = 99.0f; // m/s, speed limit
        float aside = 0.0f;  // m to the right of the lane's middle
        bool nudges = false; // if the stunt allows it
    };
    Thrower(int index, float laneX, float edge) : Player(index), lane_(laneX), edge_(edge) {}

    void UpdateControls(float dt) override
    {
        const Vector3 place = car->body.Position(), ahead = car->body.pose.Row(2);
        const float wanted = std::clamp((lane_ + next.aside - place.x) / 25.0f, -0.2f, 0.2f);
        controls.steering = std::clamp(3.0f * (wanted - ahead.x), -1.0f, 1.0f);
        controls.throttle = !isDriverOut && Length(car->body.linearVelocity) < next.speed ? 1.0f : 0.0f;
        controls.Apply(*car, raceClock, dt);
        constexpr int kNudgeAfter = 300; // ms in the air
        constexpr float kNudge = 10.0f;  // m/s upwards
        if (next.nudges && driverOutMs > kNudgeAfter && flight.nudgesLeft > 0)
        {
            --flight.nudgesLeft;
            TellNow(EVENT_PLAYER_NUDGE, EventFloat(kNudge));
        }
        if (isDriverOut || place.z < edge_ - next.before)
            return;
        leftCarAt = place;
        TellNow(EVENT_PLAYER_AIM);
        TellNow(EVENT_PLAYER_LAUNCH_ANGLE, EventFloat(next.power));
    }

    Throw next;
    Vector3 leftCarAt;

private:
    const float lane_, edge_;
};
