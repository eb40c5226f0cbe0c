#include "hud/event_goal.h"

#include "app/race_status.h"
#include "app/translator.h"
#include "core/wide_text.h"

namespace
{
// The phrase that tells it; 0 for none.
int GoalOf(const RaceStatus& status)
{
    constexpr int kRace = 30, kSurvive = 31, kCollectPoints = 32, kWreckMost = 33, kStayAway = 34,
                  kTopSpeed = 35;
    switch (status.rules)
    {
    case GR_DEFAULT:
    case GR_RACE:
        return kRace;
    case GR_DERBY:
        return status.derbyType == DERBY_LMS    ? kSurvive
               : status.derbyType == DERBY_FRAG ? kWreckMost
                                                : kCollectPoints;
    case GR_HUNTER_PREY:
        return kStayAway;
    case GR_TEST:
        return kTopSpeed;
    default:
        return 0;
    }
}
} // namespace

std::u16string DescribeGoal(int laps)
{
    const int goal = GoalOf(GetRaceStatus());
    return goal ? FormatWide(Translator::Lookup(goal), laps) : std::u16string();
}
