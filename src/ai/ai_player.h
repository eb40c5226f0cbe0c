#pragma once

#include "ai/ai_behaviour.h"
#include "ai/ai_lane_map.h"
#include "ai/ai_profile.h"
#include "ai/ai_steering.h"
#include "ai/ai_targeting.h"
#include "vehicle/player.h"

#include <array>

struct AIRoute;

// A computer driver: one of the database's profiles, at the skill of a car class. Sees the track in sections
// (TrackAI) and the traffic (AILaneMap), decides where to go (AITargeting) and drives there (AIBehaviour,
// AISteering).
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

    // Which profile is driving, depending on the gap to the human players.
    enum Style
    {
        OWN_STYLE,
        CATCHING_UP,
        WAITING,
    };
    Style style = OWN_STYLE;
    float throttleCap = 1.0f; // 0 to 1
    // Share of the grip the driver relies on in corners and under braking, set by the race's level.
    float slideTrust = 1.0f, brakeTrust = 1.0f;

    const AIProfile& Profile() const { return profiles_[style]; }
    const AIProfile& OwnProfile() const { return profiles_[OWN_STYLE]; }
    bool IsOnTrack() const { return behaviour.GetState() == AIBehaviour::ON_TRACK; }
    bool IsInDerby() const { return progressKind >= PROGRESS_DERBY; }

    const RoadUser& OnRoad() const { return self_; }
    bool IsOnLastStretch() const; // the last tenth of the race

    // The next section on the driver's route, which may leave the main one at a fork.
    AISection* SectionAfter(const AISection& section) const;

    AILaneMap laneMap;
    AITargeting targeting;
    AISteering steering;
    AIBehaviour behaviour;

    // Set during a step, and passed to the car in the same step.
    bool wantsHandbrake = false;
    bool wantsNitro = false;

private:
    void ChooseRoute();
    bool WantsRoute(const AIRoute& route) const;
    void PullToRacingLine();
    void ShiftGears(float stepSeconds);
    bool IsRollingOut() const;
    bool IsNearReference() const;
    void StartAnew();

    std::array<AIProfile, 3> profiles_;
    RoadUser self_; // of this step

    // Taking another route at a fork.
    AISection* handledSection_ = nullptr;
    AISection* fork_ = nullptr;
    bool takesFork_ = false;

    float upShiftDelay_ = 0.0f, downShiftDelay_ = 0.0f; // s
};

// The human player that computer drivers are measured against, or null.
Player* GetReferencePlayer();
