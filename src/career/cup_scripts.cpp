// Gives menu scripts access to the current cup.

#include "career/cup_manager.h"

namespace
{
using C = CupManager;

bool IsCupPositionVisible(C& cups, int position)
{
    for (int driver = 0; driver < cups.numDrivers; ++driver)
        if (cups.GetCupPosition(driver) == position)
            return true;
    return false;
}

const MethodTableEntry kMethods[] = {
    Method<&C::PrepareFromScript>("PrepareFromScript"),
    Method<&C::Clear>("Clear"),
    Method<&C::TakeUp>("TakeUp"),
    Method<&C::Continue>("Continue"),
    Method<&C::IsActive>("IsCupActive"),
    Method<&C::IsFinished>("IsCupFinished"),
    Method<[](C& cups) { return cups.currentRace; }>("GetCurrentRaceIndex"),
    Method<&C::GetNextRace>("GetNextRaceIndex"),
    Method<[](C& cups) { return cups.size; }>("GetCupSize"),
    Method<&C::IsRaceLocked>("IsRaceLocked"),
    Method<&C::IsRaceCompleted>("IsRaceCompleted"),
    Method<&C::GetCupPoints>("GetCupPoints"),
    Method<&C::GetCupPosition>("GetCupPosition"),
    Method<&C::GetRacePosition>("GetRacePosition"),
    Method<[](C& cups) { return cups.numDrivers; }>("GetNumDrivers"),
    Method<IsCupPositionVisible>("IsCupPositionVisible"),
};
} // namespace

void CupManager::BindToScripts(ScriptState& scripts)
{
    ClassBind::BindGlobal(scripts.Interpreter(), *this, {kMethods});
}
