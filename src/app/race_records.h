#pragma once

#include "core/mapped_property.h"

#include <cstdint>

// What the menus and the race exchange: the next race, its players, its results and its awards. Scripts see
// these records as tables in the property database; replays store the first two as they are.

constexpr int kMaxPlayers = 8;

int PointsForPlace(int place); // 0 without a place

enum GameModeId
{
    GM_NONE,
    GM_CAREER,
    GM_TIME_ATTACK,
    GM_SINGLE_RACE,
    GM_INSTANT_ACTION,
    GM_CRASHTEST_DUMMY,
    GM_ONLINE_MULTIPLAYER,
    GM_PARTY,
    GM_DEVELOPER,
    GM_TOURNAMENT,
    GM_SPLITSCREEN,
    GM_TEST,
};

enum GameRules
{
    GR_DEFAULT,
    GR_RACE,
    GR_STUNT,
    GR_DERBY,
    GR_HUNTER_PREY,
    GR_ARCADE_ADVENTURE,
    GR_PONGRACE,
    GR_TIMEATTACK,
    GR_TEST,
};

enum StuntType
{
    STUNT_NONE,
    STUNT_CURLING,
    STUNT_BULLSEYE,
    STUNT_HIGHJUMP,
    STUNT_STONESKIPPING,
    STUNT_RINGOFFIRE,
    STUNT_DARTS,
    STUNT_BREAKDOWN,
    STUNT_STUMPJACK, // Royal Flush
    STUNT_SKIJUMP,
    STUNT_FIELDGOAL,
    STUNT_BOWLING,
    STUNT_BASKETBALL,
    STUNT_BASEBALL,
    STUNT_SOCCER,
    STUNT_END,
};

enum DerbyType
{
    DERBY_NONE,
    DERBY_LMS,
    DERBY_WRECKING,
    DERBY_FRAG,
    DERBY_END,
};

enum RaceResult
{
    RESULT_NONE,
    RESULT_ABORTED,
    RESULT_FINISHED,
};

enum PlayerType
{
    PLAYERTYPE_UNKNOWN,
    PLAYERTYPE_LOCAL,
    PLAYERTYPE_REMOTE,
    PLAYERTYPE_OBSERVER,
    PLAYERTYPE_AI,
    PLAYERTYPE_SIMULATED,
};

struct PreRace
{
    int32_t mode = GM_NONE;
    int32_t rules = GR_DEFAULT; // 0 uses the level's
    int32_t derbyType = 0;
    int32_t raceClass = 0;
    int32_t cup = 0;
    int32_t event = 0;
    int32_t cupChoice = 0;
    int32_t level = 0;
    int32_t weather = 0;
    int32_t laps = 0;
    int32_t car = 0;
    int32_t carSkin = 0;
    int32_t numPlayers = 0;
    int32_t numHunters = 0;
    Bool32 uploadResults{};
    int32_t menuData = 0;
    float nitroMultiplier = 1.0f;
    float damageMultiplier = 1.0f;
};
static_assert(sizeof(PreRace) == 72);

struct PlayerInfo
{
    char16_t name[16] = {};
    int32_t car = 0;
    int32_t carSkin = 0;
    int32_t carUpgrades = 0;
    int32_t type = PLAYERTYPE_UNKNOWN;
    int32_t controller = 0;
    int32_t charType = 0;
    int32_t peerId = 0;
    int32_t networkId = 0;
    Bool32 primary{};
};
static_assert(sizeof(PlayerInfo) == 68);

// One entry per player, the first player first.
struct PostRace
{
    int32_t result = RESULT_NONE;
    int32_t playerPosition[kMaxPlayers] = {}; // 0: no result
    int32_t playerVisualPosition[kMaxPlayers] = {};
    int32_t racePoints[kMaxPlayers] = {};
    int32_t finishTime[kMaxPlayers] = {};
    int32_t fastestLapTime[kMaxPlayers] = {};
    int32_t bestWreckerId = 0;
    int32_t blastMasterId = 0;
    int32_t fastestLapId = 0;
    int32_t dareDevilId = 0;
    int32_t derbyDamagePoints[kMaxPlayers] = {};
    int32_t derbyWreckPoints[kMaxPlayers] = {};
    int32_t derbyRankPoints[kMaxPlayers] = {};
    float stuntFinalScore[kMaxPlayers] = {};
};

// What the race, the cup and the career awarded. The seven crash bonuses appear twice: what each one is
// worth, and how many the first player made.
struct Awards
{
    int32_t awardCar = -1;
    int32_t numUnlockCar = 0;
    int32_t unlockCar[12] = {-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    int32_t unlockClass = 0;
    int32_t unlockSubClass = 0;
    int32_t unlockEvent = 0;
    int32_t unlockProfile = 0;
    int32_t unlockFinals = 0;
    int32_t finalCompleted = 0;
    Bool32 gameCompleted{};
    int32_t raceWinnings[kMaxPlayers] = {};
    int32_t cupWinnings[kMaxPlayers] = {};
    int32_t classWinnings = 0;
    int32_t subClassWinnings = 0;
    int32_t crashWinnings = 0;
    int32_t superFlip = 0;
    int32_t whammo = 0;
    int32_t powerHit = 0;
    int32_t blastOut = 0;
    int32_t wrecked = 0;
    int32_t ragdolled = 0;
    int32_t bigAir = 0;
    int32_t numSuperFlip = 0;
    int32_t numWhammo = 0;
    int32_t numPowerHit = 0;
    int32_t numBlastOut = 0;
    int32_t numWrecked = 0;
    int32_t numRagdolled = 0;
    int32_t numBigAir = 0;
    int32_t bestWrecker = 0;
    int32_t blastMaster = 0;
    int32_t fastestLap = 0;
    int32_t dareDevil = 0;
    int32_t totalCashAwarded = 0;
};

struct RaceRecords
{
    PreRace preRace;
    PostRace postRace;
    PlayerInfo playerInfo[kMaxPlayers];
    Awards awards;

    // Resets the values; the database keeps sharing the variables.
    void Reset();

    // Shares the records as GameFlow.PreRace and so on, and stops sharing them.
    void BindToDatabase();
    void UnbindFromDatabase();
    bool bound = false;
};
