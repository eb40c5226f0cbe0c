#include "race/levels.h"

#include "app/race_records.h"
#include "script/script_state.h"

namespace
{
bool IsNumber(const ScriptValueRef& value)
{
    return lua_type(value.Interpreter(), value.Slot()) == LUA_TNUMBER;
}

int IntOr(const ScriptValueRef& table, const char* name, int missing)
{
    const ScriptStackGuard guard(table.Interpreter());
    const ScriptValueRef value = table.GetField(name);
    return IsNumber(value) ? value.ToInt() : missing;
}
} // namespace

void LevelLists::Read(const ScriptState& scripts)
{
    races.clear();
    derbies.clear();
    const ScriptStackGuard guard(scripts);
    const ScriptValueRef levels = scripts.GetGlobal("Levels");
    const int count = levels.IsTable() ? levels.Length() : 0;
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard levelGuard(scripts);
        const ScriptValueRef level = ScriptValueRef::FromIndex(levels, i);
        if (!level.IsTable() || level.GetField("TrackPath").IsNil())
            continue;
        const int rules = IntOr(level, "Rules", GR_DEFAULT);
        if (rules == GR_DEFAULT || rules == GR_RACE)
            races.push_back(i);
        if (rules == GR_DERBY)
            derbies.push_back(i);
    }
}

void LevelSettings::Read(const ScriptState& scripts, PreRace& race)
{
    *this = {};
    const ScriptStackGuard guard(scripts);
    const ScriptValueRef levels = scripts.GetGlobal("Levels");
    ScriptValueRef level = levels.IsTable() ? ScriptValueRef::FromIndex(levels, race.level) : levels;
    if (!level.IsTable()) // unknown levels get the defaults
    {
        lua_newtable(scripts.Interpreter());
        level = {scripts.Interpreter(), lua_gettop(scripts.Interpreter())};
    }

    name = level.GetFieldString("Name");
    rules = race.rules ? race.rules : IntOr(level, "Rules", GR_DEFAULT);
    if (rules == GR_STUNT)
    {
        stuntType = IntOr(level, "StuntType", STUNT_NONE);
        startPosition = IntOr(level, "StartPosition", 0);
    }
    if (rules == GR_DERBY)
        derbyType = race.derbyType ? race.derbyType : IntOr(level, "DerbyType", DERBY_WRECKING);
    nitroRegeneration = level.GetFieldFloat("NitroRegen");
    if (race.laps < 1)
        race.laps = IntOr(level, "Laps", 1);
    race.weather = IntOr(level, "Weather", 1);
    aiHandicapLevel = IntOr(level, "AIHandicapLevel", 1);
    gfxSetPath = level.GetFieldString("GfxSetPath");
    trackPath = level.GetFieldString("TrackPath");
    stagePath = level.GetFieldString("StagePath");
}
