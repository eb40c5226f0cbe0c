#include "hud/event_goal.h"

#include "app/phrases.h"
#include "app/race_status.h"
#include "app/settings.h"
#include "app/translator.h"
#include "core/wide_text.h"

namespace
{
// A phrase, or 0 for none.
int GoalOf(const RaceStatus& status)
{
    switch (status.rules)
    {
    case GR_DEFAULT:
    case GR_RACE:
        return status.mode == GM_TIME_ATTACK ? PHRASE_GOAL_BEST_LAP : PHRASE_GOAL_RACE;
    case GR_PONGRACE:
        return PHRASE_GOAL_THERE_AND_BACK;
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
    const RaceStatus& status = GetRaceStatus();
    const int goal = GoalOf(status);
    std::u16string text = goal ? FormatWide(Translator::Lookup(goal), laps) : std::u16string();
    if (goal == PHRASE_GOAL_TOP_SPEED && status.speedToBeat > 0.0f)
        text += u"\n" + FormatWide(Translator::Lookup(PHRASE_GOAL_SPEED_TO_BEAT),
                                   ToPlayersSpeed(status.speedToBeat),
                                   GetSettings().game.imperialUnits ? u"mph" : u"km/h");
    return text;
}
