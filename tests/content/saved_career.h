#pragma once

#include "support/game_world.h"

#include <gtest/gtest.h>

// Careers that somebody has already played.

// On the podium in the whole first class, and in the middle of its last cup.
void PlayFirstClass(GameWorld& world);
// Everything is won.
void PlayEverything(GameWorld& world);

enum CareerStage
{
    NEW_CAREER,
    MIDDLE_CAREER,
    FINISHED_CAREER,
};
inline constexpr CareerStage kCareerStages[] = {NEW_CAREER, MIDDLE_CAREER, FINISHED_CAREER};

// For tests that run with each of them.
inline std::string NameOfStage(const testing::TestParamInfo<CareerStage>& info)
{
    constexpr const char* kNames[] = {"InANewCareer", "InAMiddleCareer", "InAFinishedCareer"};
    return kNames[info.param];
}

// What earlier evenings have left on the disk: one of these careers. The two that have begun have money, a
// second career beside them, and a replay of their last race.
class SavedCareer
{
public:
    explicit SavedCareer(CareerStage stage);

    // For a game that starts with it.
    GameWorldExtras Extras() const;

private:
    const WorkFolder folder_;
};
