#include "hud/event_goal.h"

#include "app/phrases.h"
#include "app/race_status.h"
#include "app/translator.h"
#include "core/wide_text.h"

namespace
{
// The phrase that tells it; 0 for none.
int GoalOf(const RaceStatus& status)
{
    switch (status.rules)
    {
    case GR_DEFAULT:
    case GR_RACE:
        return PHRASE_GOAL_RACE;
    case GR_DERBY:
        return status.derbyType == DERBY_LMS    ? PHRASE_GOAL_SURVIVE
               : status.derbyType == DERBY_FRAG ? PHRASE_GOAL_WRECK_MOST
                                                : PHRASE_GOAL_COLLECT_POINTS;
    case GR_HUNTER_PREY:
        return PHRASE_GOAL_STAY_AWAY;
    case GR_TEST:
        return PHRASE_GOAL_TOP_SPEED;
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
