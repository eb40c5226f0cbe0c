#pragma once

#include "app/race_records.h"

#include <vector>

class GameMode;
class PlayerProfile;
class ScriptState;
class ScriptValueRef;
struct LevelSettings;

// Carries what a race brought into the career: places, money, and what they open.
// And back: the cup in progress, from a career that was loaded.
class CareerProgress
{
public:
    CareerProgress(RaceRecords& records, PlayerProfile& profile) : records_(records), profile_(profile) {}

    // The career's chosen cup or event: hands its races to the cup manager and reads what it
    // pays. False when the class has no such entry.
    bool LoadCup(const ScriptState& scripts);

    // What a race gave: points and places of the cup, money, places and cars that it opens.
    void TakeResults(GameMode& mode, int effectiveRules);

    // The cup manager as it was when the career was saved.
    void RestoreCup(const ScriptState& scripts);

private:
    struct Opened;

    void RecordRace(GameMode& mode);
    void UpdateAfterRace(GameMode& mode, int effectiveRules);
    void ReadAwards(const ScriptValueRef& cup);
    void CountPlace(int position);
    void StoreCupInProgress(GameMode& mode);
    void ContinueCup();
    void PayForRace(int effectiveRules);
    void FinishCup(Opened& opened);
    void FinishOneCup(int careerClass, int cup, int position, Opened& opened);
    void UnlockCar(int car, Opened& opened);

    RaceRecords& records_;
    PlayerProfile& profile_;
};
