#pragma once

#include "core/maths.h"

#include <array>

class AIPlayer;
struct AISection;

struct Pedals
{
    float throttle = 0.0f, brake = 0.0f;
};

// What a computer driver does at the moment: waits, races, flies, comes back, frees himself,
// or hunts in a derby. From it come his wheel and pedals.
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
        RECOVER = 5, // off a wall
        DERBY = 6,
        STOPPED = 7,
    };

    explicit AIBehaviour(AIPlayer& driver) : driver_(driver) {}

    void Update(int stepMs);
    State GetState() const { return state_; }
    // Back to the start of a race.
    void Restart();
    void ReleaseControls();
    void ClearStuck(); // he was put somewhere
    // Wedged between others, whatever he tries.
    bool IsHopeless() const { return SectionMs() > kHopelessMs; }

    // What the car gets: 0 to 1, steering -1 left to 1 right.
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

    void Aim(); // where the targeting says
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
    int launchDelayMs_ = 0; // not everybody is awake at the start

    Vector3 target_;
    Vector3 stuckPlace_;
    int stuckMs_ = 0;
    int pushingMs_ = 0; // a car before him that hardly moves
    int gentleMs_ = 0;  // back on the road he takes it easy
    bool isReversing_ = false;
    int mustReverseMs_ = 0; // whatever lies ahead
    int reversingMs_ = 0;
    int mustAdvanceMs_ = 0; // he has reversed for long enough
    float turnSide_ = 0.0f; // while he turns round: -1 to the left, 1 to the right
    int turningMs_ = 0;

    // What he would like, and what his hands and feet have reached.
    float wantedSteering_ = 0.0f;
    Pedals wanted_;
    float steering_ = 0.0f, throttle_ = 0.0f, brake_ = 0.0f;
    std::array<float, 8> steeringHistory_{};
    int nextSteering_ = 0;

    const AISection* recoverUntil_ = nullptr;
    bool recoverForwards_ = false;
};
