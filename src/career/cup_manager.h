#pragma once

#include "script/class_bind.h"
#include "script/script_binding.h"

#include <array>
#include <map>
#include <string>

struct PostRace;

// A series of races that unlock one another, and the drivers' standings. Races count from 1, drivers from 0.
struct Cup
{
    static constexpr int kMaxRaces = 12;
    static constexpr int kDrivers = 8;

    struct Race
    {
        std::string name;
        int level = 0;
        int laps = 0;
        int startPosition = 0;
        int rules = 0;
        int eventType = 0;        // no effect
        bool hasHandicap = false; // else the cup's level applies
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

    std::string name;
    int size = 0;
    int currentRace = 0;
    int numDrivers = 0;
    bool fresh = false; // prepared, no result yet
    int aiHandicapLevel = 0;
    float aiUpgradeLevel = 0.0f;
    std::array<Race, kMaxRaces> races;
    std::array<Standing, kDrivers> standings{
        {{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}, {5, 0}, {6, 0}, {7, 0}}};
};

// The cup being played. Others can be in progress too: the career's, and the cups players make for
// themselves.
class CupManager : public ScriptObject, public Cup
{
public:
    static constexpr const char* kScriptClass = "CupManager";
    static constexpr const char* kCareer = "Career"; // owns the cup of the player's profile
    static constexpr const char* kNobody = "";       // owns cups that need not be kept

    // Switches to the owner's cup. The current one waits until its own owner returns.
    void TakeUp(const std::string& owner);

    void Clear();
    // Reads a cup or event table from the class script.
    void PrepareFromScript(const ScriptValueRef& cup);
    void RecordRaceResult(const PostRace& results);

    // A cup outlives the session if its owner has a table in database/menus.txt with the properties `Places`
    // and `Count`, the number of races. Continue follows PrepareFromScript and repeats the results that were
    // stored there.
    void StorePlaces() const;
    void Continue();

    // Choice 0 is the next race, 1 the alternative where the cup branches.
    bool AdvanceRace(int choice);
    bool HasNextRace(int choice) const;
    int GetNextRace(int choice) const;

    bool IsActive() const { return currentRace != 0; }
    bool IsFinished() const;
    bool IsRaceLocked(int race) const;
    bool IsRaceCompleted(int race) const;
    float GetRaceAIUpgradeLevel(int race) const;
    int GetRaceAIHandicapLevel(int race) const;
    int GetCupPosition(int driver) const; // drivers with equal points share a position
    int GetCupPoints(int driver) const;
    int GetRacePosition(int driver, int race) const;
    void SortStandings();
    // No caller in the game.
    std::string GetRaceName(int race) const;

    const Race* FindRace(int race) const; // null if the cup has no such race
    Race* FindRace(int race);

private:
    void BindToScripts(ScriptState& scripts);

    std::string owner_ = kNobody;
    std::map<std::string, Cup> waiting_; // by owner
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};

void AcquireCupManager();
void ReleaseCupManager();
CupManager* GetCupManager();
