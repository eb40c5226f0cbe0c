#pragma once

#include "app/race_records.h"

#include <vector>

class GameMode;
class PlayerProfile;
class ScriptState;
class ScriptValueRef;
struct LevelSettings;

// Applies a race's results to the career: places, money, and what they unlock. Also restores the cup in
// progress from a loaded career.
class CareerProgress
{
public:
    CareerProgress(RaceRecords& records, PlayerProfile& profile) : records_(records), profile_(profile) {}

    // Hands the races of the career's chosen cup or event to the cup manager and reads its winnings. False if
    // the class has no such entry.
    bool LoadCup(const ScriptState& scripts);

    // Takes the points and places for the cup, and the money, places and cars that the race unlocks. The cup
    // waits if the race was not finished.
    void TakeResults(GameMode& mode, int effectiveRules);
    // The player has left the race by choice. Unless it was finished, that ends a cup that has only just
    // begun.
    void GiveUpRace();

    // Puts the cup manager back to where it was when the career was saved.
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
