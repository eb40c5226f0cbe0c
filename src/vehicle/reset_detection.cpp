#include "vehicle/reset_detection.h"

#include "app/settings.h"
#include "core/units.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "vehicle/reset_times.h"
#include "world/track.h"

void ResetDetection::Update(Car& car, int stepMs)
{
    constexpr int kOutOfWorld = 2; // value of TrackSurface::reset
    int wheels = 0;
    bool leftWorld = false;
    for (const Wheel& wheel : car.wheels)
    {
        wheels += wheel.contact.inContact;
        leftWorld |=
            wheel.contact.inContact && car.track->surfaces[wheel.contact.surface].reset == kOutOfWorld;
    }
    fullThrottleMs_ =
        car.throttle >= GetSettings().rules.derbyResetThrottleThreshold ? fullThrottleMs_ + stepMs : 0;
    CountGround(wheels, stepMs);

    if (CanHardlyMove(car))
        Enter(STUCK, stepMs);
    else if (wheels > 0 || !car.bodyContacts.empty())
    {
        state_ = DRIVING;
        stateMs_ = 0;
        car.player.trackReset.isStuck = false;
    }
    else
        Enter(AIRBORNE, stepMs);

    if (state_ == STUCK && stateMs_ > GetSettings().rules.derbyStandingStillResetTimeMs)
        car.player.trackReset.isStuck = true; // the HUD then shows how to get out
    if (leftWorld || (state_ == AIRBORNE && static_cast<float>(stateMs_) > GetResetTimes().air * 1000.0f))
        car.player.trackReset.Ask(car.player, false);
}

void ResetDetection::Enter(State state, int stepMs)
{
    stateMs_ = state == state_ ? stateMs_ + stepMs : stepMs;
    state_ = state;
}

void ResetDetection::CountGround(int wheels, int stepMs)
{
    groundChangeMs_ = onGround_ == (wheels >= 3) ? 0 : groundChangeMs_ + stepMs;
    if (groundChangeMs_ <= GetSettings().rules.tireContactSwitchTimeMs)
        return; // just a short hop
    onGround_ = !onGround_;
    groundChangeMs_ = 0;
}

// Only in modes that respawn players anywhere. In races, a stuck player resets onto the track.
bool ResetDetection::CanHardlyMove(const Car& car) const
{
    const GlobalRules& rules = GetSettings().rules;
    const float standing = rules.derbyStandingStillSpeed / kKmh; // m/s
    if (car.player.respawnMode != RESPAWN_ANYWHERE || car.player.IsOut() ||
        car.raceClock < rules.derbyStartImmunityTimeMs)
        return false;
    const bool stands = LengthSq(car.body.linearVelocity) < standing * standing;
    return !onGround_ || (stands && (state_ == STUCK || fullThrottleMs_ > rules.derbyResetThrottleTimeMs));
}
