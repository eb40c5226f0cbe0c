#pragma once

#include "core/maths.h"

#include <array>

class AIPlayer;
struct AISection;

struct Pedals
{
    float throttle = 0.0f, brake = 0.0f;
};

// What a computer driver is doing: waiting, racing, flying, returning to the track, getting unstuck or
// hunting in a derby. It produces the steering and pedals.
class AIBehaviour
{
public:
    enum State
    {
        COUNTDOWN = 0,
        IDLE = 1,
        ON_TRACK = 2,
        AIRBORNE = 3,
        OFF_TRACK = 4,
        RECOVER = 5, // getting unstuck
        DERBY = 6,
        STOPPED = 7,
    };

    explicit AIBehaviour(AIPlayer& driver) : driver_(driver) {}

    void Update(int stepMs);
    State GetState() const { return state_; }
    // For a new run of the race.
    void Restart();
    void ReleaseControls();
    void ClearStuck(); // after the car was moved
    // Still wedged in after every attempt to get free.
    bool IsHopeless() const { return SectionMs() > kHopelessMs; }

    // What the car gets: pedals 0 to 1, steering -1 (left) to 1 (right).
    float Steering() const { return steering_; }
    float Throttle() const { return throttle_; }
    float Brake() const { return brake_; }
    bool IsReversing() const { return isReversing_; }

private:
    static constexpr int kHopelessMs = 15'000;

    void SetState(State state);
    void Leave(State state);

    void UpdateCountdown();
    void UpdateOnTrack();
    void UpdateAirborne();
    void UpdateOffTrack();
    void UpdateRecover();
    void UpdateDerby();

    void Aim(); // at the point from targeting
    void DriveToTarget();
    void TurnRound(const AISection& section);
    void ControlSpeed();
    void CreepUp();
    void HoldBackFromPlayer();
    void KeepOffBorders();
    void CheckReverse();
    float RoomBehind(const AISection& section) const;
    const AISection& SectionBeside(const AISection& last) const;
    void EnterRecover();
    void BackOff();
    bool IsStuck(int limitMs);
    int SectionMs() const;
    bool TouchesGround() const;
    void SmoothControls();

    AIPlayer& driver_;
    State state_ = STOPPED;
    int stateMs_ = 0;
    int launchDelayMs_ = 0; // some drivers react late

    Vector3 target_;
    Vector3 stuckPlace_;
    int stuckMs_ = 0;
    int pushingMs_ = 0; // against a slow car ahead
    int gentleMs_ = 0;  // driving gently after returning to the track
    bool isReversing_ = false;
    int mustReverseMs_ = 0; // wherever the target is
    int reversingMs_ = 0;
    int mustAdvanceMs_ = 0; // forwards, after reversing long enough
    float turnSide_ = 0.0f; // while turning round: -1 to the left, 1 to the right
    int turningMs_ = 0;

    // The desired controls, and the smoothed ones that the car gets.
    float wantedSteering_ = 0.0f;
    Pedals wanted_;
    float steering_ = 0.0f, throttle_ = 0.0f, brake_ = 0.0f;
    std::array<float, 8> steeringHistory_{};
    int nextSteering_ = 0;

    const AISection* recoverUntil_ = nullptr;
    bool recoverForwards_ = false;
};
