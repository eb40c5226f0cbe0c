#pragma once

#include "career/garage.h"
#include "script/script_state.h"

#include <array>
#include <cstddef>
#include <span>
#include <string>
#include <vector>

// Cups and events of a class that open together, and what their completion gives.
struct CareerSubClass
{
    std::vector<int> cups;
    std::vector<int> events;
    int moneyAward = 0;
    std::vector<int> carUnlocks;
};

struct CareerClass
{
    std::string name; // of the script table: "ClassC", "ClassB", "ClassA", "Finals"
    int numCups = 0;
    int numEvents = 0;
    int levelsBefore = 0; // cups and events of the classes before it
    std::vector<CareerSubClass> subClasses;
};

// A cup of the career, or an event, as one byte: cups from 1, events from 128, 0 none.
struct CupOrEvent
{
    static constexpr int kEventBase = 127;
    uint8_t value = 0;

    static CupOrEvent Cup(int cup) { return {static_cast<uint8_t>(cup)}; }
    static CupOrEvent Event(int event) { return {static_cast<uint8_t>(event ? event + kEventBase : 0)}; }
    int GetCup() const { return value <= kEventBase ? value : 0; }
    int GetEvent() const { return value > kEventBase ? value - kEventBase : 0; }
};

#pragma pack(push, 1)

// The cup that the career is in the middle of.
struct CupInProgress
{
    uint8_t racesRun = 0;
    uint8_t points[8] = {};
    uint8_t positions[8][12] = {}; // of each driver in each race
    uint8_t raceFlags[12] = {};    // 1 locked, 2 completed
};

// The player's career as the save holds it.
struct ProfileBlock
{
    static constexpr uint8_t kFormat = 24;

    uint8_t format = kFormat;
    uint8_t gender = 0;
    uint8_t helmet = 0;
    uint8_t suit = 0;
    char16_t name[16] = {};
    uint8_t difficulty = 0;
    uint8_t zero1[3] = {};
    int32_t money = 0;
    uint8_t classLocks = 0; // a bit for each class
    uint8_t classCarAwards = 0;
    uint8_t activeCar = 0; // from 1; 0: none
    uint8_t activeClass = 0;
    CupOrEvent activeCup;
    CupInProgress cup;
    uint8_t previousClass = 0;
    CupOrEvent previousCup;
    uint8_t previousRace = 0;
    uint8_t zero2[3] = {};
    int32_t autosaveEnabled = 0;
    uint8_t autosaveSlot = 0;
    uint8_t zero3[3] = {};
    int32_t welcomeDisplayed[3] = {};
    int32_t prizeMoneyWon = 0;
    int32_t bonusMoneyWon = 0;
    int32_t moneySpentCars = 0;
    int32_t moneySpentUpgrades = 0;
    int32_t firstPlaces = 0;
    int32_t secondPlaces = 0;
    int32_t thirdPlaces = 0;
    int32_t positionSum = 0;
    int32_t racesCounted = 0;
    int32_t cupRestarts = 0;
    int32_t timesThrownOut = 0;
    float distanceFlown = 0.0f;
    uint8_t fastestLapMissions = 0;
    uint8_t zero4 = 0;
    uint16_t slamMissions = 0;
    uint8_t crashOutMissions = 0;
    uint8_t bestWreckerMissions = 0;
    uint8_t derbyWinMissions = 0;
    uint8_t zero5 = 0;
    uint16_t stuntMedals = 0; // a bit for each stunt finished first or second
    uint8_t zero6[2] = {};
};

#pragma pack(pop)

static_assert(sizeof(ProfileBlock) == 252);
static_assert(offsetof(ProfileBlock, cup) == 49 && offsetof(ProfileBlock, previousClass) == 166);
static_assert(offsetof(ProfileBlock, stuntMedals) == 248);

// The career of the local player: name and money, what is open and reached, the
// cup in progress, the garage. Classes, cups, events and subclasses count from 1.
class PlayerProfile : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "PlayerProfile";
    static constexpr int kNumClasses = 4;
    static constexpr int kFinals = 4;

    // Places are 1 to 8; a level may also be open or locked.
    static constexpr uint8_t kOpen = 254, kLocked = 255;

    // The class script tells the career's structure: it needs the host's interpreter.
    PlayerProfile();
    ~PlayerProfile();

    // A new career. Keeps only whether it saves by itself.
    void Reset();

    // The career inside a player's save slot. Both give the bytes used; Read gives 0 and
    // changes nothing when the bytes are no career of this data set.
    size_t Write(std::span<std::byte> payload);
    size_t Read(ByteView payload);
    size_t PayloadSize() const;

    // Money. Each gives the new amount and tells the menus.
    int AddPrizeMoney(int amount);
    int AddBonusMoney(int amount);
    int AddMoney(int amount); // counted nowhere
    int SubtractMoneyCars(int amount);
    int SubtractMoneyUpgrades(int amount);
    bool CanBuyCarFromClass(int carClass) const;

    // Cups and events are the career's levels, from 1. What does not exist is level 0, which
    // stays locked.
    int LevelOfCup(int careerClass, int cup) const;
    int LevelOfEvent(int careerClass, int event) const;

    // Positions: 1 to 8, or 255 for a level without one.
    int GetLevelPosition(int level) const;
    void SetLevelPosition(int level, int position);
    bool IsLevelLocked(int level) const;
    void SetLevelLocked(int level, bool locked);

    int GetCupPosition(int careerClass, int cup) const
    {
        return GetLevelPosition(LevelOfCup(careerClass, cup));
    }
    void SetCupPosition(int careerClass, int cup, int position)
    {
        SetLevelPosition(LevelOfCup(careerClass, cup), position);
    }
    bool IsCupLocked(int careerClass, int cup) const { return IsLevelLocked(LevelOfCup(careerClass, cup)); }
    void SetCupLocked(int careerClass, int cup, bool locked)
    {
        SetLevelLocked(LevelOfCup(careerClass, cup), locked);
    }
    int GetEventPosition(int careerClass, int event) const
    {
        return GetLevelPosition(LevelOfEvent(careerClass, event));
    }
    void SetEventPosition(int careerClass, int event, int position)
    {
        SetLevelPosition(LevelOfEvent(careerClass, event), position);
    }
    bool IsEventLocked(int careerClass, int event) const
    {
        return IsLevelLocked(LevelOfEvent(careerClass, event));
    }
    void SetEventLocked(int careerClass, int event, bool locked)
    {
        SetLevelLocked(LevelOfEvent(careerClass, event), locked);
    }

    int GetCupSubClass(int careerClass, int cup) const; // 0: in none
    int GetEventSubClass(int careerClass, int event) const;
    int GetWorstClassCupPosition(int careerClass) const;
    int GetWorstSubClassPosition(int careerClass, int subClass) const;
    void UnlockSubClassCups(int careerClass, int subClass);
    bool IsSubClassLocked(int careerClass, int subClass) const;
    bool IsClassLocked(int careerClass) const;
    void SetClassLocked(int careerClass, bool locked);

    void ResetActiveCup();

    // Where the career saves itself from now on.
    void SetAutosaveSlot(int slot);

    // The career's side jobs, from 1: how often each was done, and how often it shall be.
    struct Mission
    {
        int done = 0, wanted = 0;
    };
    Mission GetMission(int number) const;
    void CountSlam();
    void CountCrashOut();
    void CountDerbyWin();
    void CountFastestLap();
    void CountBestWrecker();

    // 1 when the code is one and was not used since the last reset.
    int ApplyCheatCode(std::u16string_view code);

    const CareerClass* GetClass(int careerClass) const; // null outside 1 to 4
    const CareerSubClass* GetSubClass(int careerClass, int subClass) const;

    std::u16string GetName() const;
    void SetName(std::u16string_view name); // keeps 15 characters

    ProfileBlock block;
    std::vector<uint8_t> positions; // class after class, its cups, then its events
    Garage garage;
    // Whether the career has a save slot of its own: it was loaded from, saved to or given one.
    bool hasSlot = false;

private:
    void BindToScripts(ScriptState& scripts);
    void ReadClass(CareerClass& careerClass, std::vector<uint8_t>& initialGarage,
                   const ScriptValueRef& table);
    void CheckAfterReading();
    int ChangeMoney(int32_t& total, int amount, int sign);
    bool IsLevel(int level) const;

    std::array<CareerClass, kNumClasses> classes_;
    std::array<bool, 2> cheatsUsed_{};
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};
