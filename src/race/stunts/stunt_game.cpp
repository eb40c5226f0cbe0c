#include "race/stunts/stunt_game.h"

#include "app/translator.h"
#include "core/fatal_error.h"
#include "core/mersenne_twister.h"
#include "core/wide_text.h"
#include "physics/physics_world.h"
#include "race/stunt_opponents.h"
#include "race/stunts/stunt_games.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/dynamic_object.h"

#include <algorithm>

void StuntThrow::Put(DynamicObject& prop, const Matrix4& pose) const
{
    prop.body.SetPose(pose);
    player.car->world->UpdateBodyBounds(prop.body);
}

float StuntGame::Score(const StuntState& state, const StuntSheet& sheet) const
{
    float total = 0.0f;
    for (const StuntRound& round : sheet.rounds)
        switch (state.traits->total)
        {
        case StuntTotal::SUM:
            total += round.score;
            break;
        case StuntTotal::BEST:
            total = std::max(total, round.score);
            break;
        case StuntTotal::FASTEST:
            if (round.score > 0.0f && (total == 0.0f || round.score < total))
                total = round.score;
            break;
        }
    return total;
}

void StuntGame::Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const
{
    sheet.rounds[state.round - 1].score = opponents.Draw(sheet.player);
}

void StuntGame::TellPoints(StuntState& state, int points, int phrase)
{
    state.Tell(FormatWide(u"+%d %s", points, Translator::Lookup(PHRASE_SCORE_POINTS)),
               Translator::Lookup(phrase));
}

void StuntGame::SeedFairly(const StuntState& state, int kinds)
{
    const int step = state.round + 3 * state.thrower, kind = 1000 + (state.thrower % 2 ? -step : step);
    SharedRandom().Seed(state.seed + static_cast<uint32_t>(kind % kinds));
}

const StuntTraits& FindStunt(int type)
{
    const auto found =
        std::ranges::find(kStunts, type, [](const StuntTraits* traits) { return int{traits->type}; });
    if (found == std::end(kStunts))
        FatalError("Levels.ked: expected a StuntType from 1 to 14, found %d", type);
    return **found;
}
