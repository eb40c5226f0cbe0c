#pragma once

#include "ai/ai_behaviour.h"
#include "ai/ai_lane_map.h"
#include "ai/ai_profile.h"
#include "ai/ai_steering.h"
#include "ai/ai_targeting.h"
#include "vehicle/player.h"

#include <array>

struct AIRoute;

// A computer driver: one of the profiles of the database, at the skill of a class. He sees the
// road in sections (TrackAI) and the others on it (AILaneMap), decides where to go
// (AITargeting), and drives there (AIBehaviour, AISteering).
class AIPlayer : public Player
{
public:
    // Profiles count from 1, skills from 0.
    AIPlayer(int index, int profile, int skill);

    PlayerType GetType() const override { return PLAYERTYPE_AI; }

    void FollowRoad() override;
    void UpdateFrame() override {}
    void StepUpdate(PhysicsWorld& world) override;
    void UpdateSenses() override;
    void Think() override;
    void StepControls() override;
    void UpdateControls(float stepSeconds) override;
    bool Respawn(bool forced) override;
    void ResetBehaviour() override;
    void OnEvent(const GameEvent& event) override;

    // Who drives for him, by his distance to the humans.
    enum Driver
    {
        HIMSELF,
        CATCHING_UP,
        WAITING,
    };
    Driver driver = HIMSELF;
    float throttleCap = 1.0f; // 0 to 1
    // Shares of the grip that he trusts, by the race's level: in bends and when braking.
    float slideTrust = 1.0f, brakeTrust = 1.0f;

    const AIProfile& Profile() const { return profiles_[driver]; }
    const AIProfile& OwnProfile() const { return profiles_[HIMSELF]; }
    bool IsOnTrack() const { return behaviour.GetState() == AIBehaviour::ON_TRACK; }
    bool IsInDerby() const { return progressKind >= PROGRESS_DERBY; }

    const RoadUser& OnRoad() const { return self_; }
    bool IsOnLastStretch() const; // the race's last tenth

    // The section that he drives into from this one: another route's first where he takes it.
    AISection* SectionAfter(const AISection& section) const;

    AILaneMap laneMap;
    AITargeting targeting;
    AISteering steering;
    AIBehaviour behaviour;

    // Asked for in a step, and given to the car in it.
    bool wantsHandbrake = false;
    bool wantsNitro = false;

private:
    void ChooseRoute();
    bool WantsRoute(const AIRoute& route) const;
    void PullToRacingLine();
    void ShiftGears(float stepSeconds);
    bool IsNearReference() const;
    void StartAnew();

    std::array<AIProfile, 3> profiles_;
    RoadUser self_; // of this step

    // The way to another route
    AISection* handledSection_ = nullptr;
    AISection* fork_ = nullptr;
    bool takesFork_ = false;

    float upShiftDelay_ = 0.0f, downShiftDelay_ = 0.0f; // s
};

// The human by whom the computer's drivers are measured; null without one.
Player* GetReferencePlayer();
