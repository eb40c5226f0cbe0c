#pragma once

#include "script/class_bind.h"
#include "script/script_binding.h"

#include <array>
#include <string>

class GameMode;

// The cup that is being played: races that open one another, and the drivers'
// standings. Races count from 1, drivers from 0.
class CupManager : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "CupManager";
    static constexpr int kMaxRaces = 12;
    static constexpr int kDrivers = 8;

    struct Race
    {
        std::string name;
        int level = 0;
        int laps = 0;
        int startPosition = 0;
        int rules = 0;
        int eventType = 0;
        bool hasHandicap = false; // else the cup's holds
        bool hasUpgrade = false;
        int aiHandicapLevel = 0;
        float aiUpgradeLevel = 0.0f;
        int next = 0; // 0: none
        int alternativeNext = 0;
        bool locked = false;
        bool completed = false;
        std::array<int, kDrivers> positions{}; // 0: not raced
    };

    struct Standing
    {
        int driver;
        int points;
    };

    CupManager() { Clear(); }

    void Clear();
    // Reads a cup's or event's table of the class script.
    void PrepareFromScript(const ScriptValueRef& cup);
    void RecordRaceResult(GameMode& mode);

    // Choice 0 is the next race, 1 the other one where the way forks.
    bool AdvanceRace(int choice);
    bool HasNextRace(int choice) const;
    int GetNextRace(int choice) const;

    bool IsActive() const { return currentRace != 0; }
    bool IsFinished() const;
    bool IsRaceLocked(int race) const;
    bool IsRaceCompleted(int race) const;
    std::string GetRaceName(int race) const;
    float GetRaceAIUpgradeLevel(int race) const;
    int GetRaceAIHandicapLevel(int race) const;
    int GetCupPosition(int driver) const; // drivers with equal points share one
    int GetCupPoints(int driver) const;
    int GetRacePosition(int driver, int race) const;
    void SortStandings();

    const Race* FindRace(int race) const; // null outside the cup
    Race* FindRace(int race);

    std::string name;
    int size = 0;
    int currentRace = 0;
    int numDrivers = 0;
    bool fresh = false; // prepared, and no result yet
    std::array<Race, kMaxRaces> races;
    std::array<Standing, kDrivers> standings;

private:
    void BindToScripts(ScriptState& scripts);

    int aiHandicapLevel_ = 0;
    float aiUpgradeLevel_ = 0.0f;
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};

void AcquireCupManager();
void ReleaseCupManager();
CupManager* GetCupManager();
