// Gives menu scripts access to the high scores: one table per level and rank, where rank 1 is the best and
// `valid` is set if somebody holds it.

#include "career/high_scores.h"

namespace
{
using H = HighScoreManager;

// Pushes a table with the fields all entries share; the caller adds the rest.
ScriptValueRef PushEntry(lua_State* state, const H::Name* name, int car)
{
    const ScriptValueRef table = ScriptState(state).NewTable();
    table.SetFieldWString("name", name ? std::u16string(name->units) : std::u16string());
    table.SetFieldInt("carid", car);
    return table;
}

void MarkValid(lua_State* state, bool valid)
{
    if (!valid)
        return;
    lua_pushboolean(state, 1);
    lua_setfield(state, -2, "valid");
}

ScriptResults GetRacing(H& scores, lua_State* state, int level, int, int rank)
{
    const H::RacingScore* score = scores.GetRacingScore(scores.FindRacingTable(level), rank - 1);
    const ScriptValueRef table = PushEntry(state, score ? &score->name : nullptr, score ? score->car : 0);
    table.SetFieldInt("laptime", score ? score->time : H::kNoTime);
    MarkValid(state, score && score->time != H::kNoTime);
    return {1};
}

ScriptResults GetSurvivalDerby(H& scores, lua_State* state, int level, int, int rank)
{
    const H::SurvivalDerbyScore* score = scores.GetSurvivalDerbyScore(scores.FindDerbyTable(level), rank - 1);
    const ScriptValueRef table = PushEntry(state, score ? &score->name : nullptr, score ? score->car : 0);
    table.SetFieldInt("time", score ? score->time : H::kNoTime);
    table.SetFieldInt("carsdestroyed", score ? score->carsDestroyed : 0);
    MarkValid(state, score && score->time != H::kNoTime);
    return {1};
}

ScriptResults GetWreckingDerby(H& scores, lua_State* state, int level, int, int rank)
{
    const H::WreckingDerbyScore* score = scores.GetWreckingDerbyScore(scores.FindDerbyTable(level), rank - 1);
    const ScriptValueRef table = PushEntry(state, score ? &score->name : nullptr, score ? score->car : 0);
    table.SetFieldInt("points", score ? score->points : 0);
    MarkValid(state, score && score->points > 0);
    return {1};
}

ScriptResults GetStunt(H& scores, lua_State* state, int stunt, int rank)
{
    const H::StuntScore* score = scores.GetStuntScore(stunt, rank - 1);
    const ScriptValueRef table = PushEntry(state, score ? &score->name : nullptr, score ? score->car : 0);
    table.SetFieldFloat("score", score ? score->score : 0.0f);
    MarkValid(state, score && score->score > 0.0f && score->score < H::kNoTime);
    return {1};
}

const MethodTableEntry kMethods[] = {
    Method<GetRacing>("GetRacingHighScore"),
    Method<GetSurvivalDerby>("GetSurDerbyHighScore"),
    Method<GetWreckingDerby>("GetWreDerbyHighScore"),
    Method<GetStunt>("GetStuntHighScore"),
};
} // namespace

void HighScoreManager::BindToScripts(ScriptState& scripts)
{
    ClassBind::BindGlobal(scripts.Interpreter(), *this, {kMethods});
}
