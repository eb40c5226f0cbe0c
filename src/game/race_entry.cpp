#include "game/race_entry.h"

#include "ai/demo_driver.h"
#include "app/palette.h"
#include "app/settings.h"
#include "app/translator.h"
#include "career/cup_manager.h"
#include "career/player_profile.h"
#include "core/input_manager.h"
#include "core/mersenne_twister.h"
#include "core/property_db.h"
#include "game/career_progress.h"
#include "game/levels.h"
#include "script/script_host.h"
#include "vehicle/player.h"

#include <algorithm>
#include <numeric>

namespace
{
constexpr int kSkins = 5;
constexpr int kFirstStuntCar = 34, kStuntCars = 5;
constexpr int kFirstAIName = 1071, kAINames = 7; // phrases
constexpr int kFirstPlayerColour = 64;           // of the palette

// The entry after the first player's is for who is out.
uint32_t ColourOf(int place)
{
    return GetPaletteColour(kFirstPlayerColour + (place == 0 ? 0 : place + 1));
}

// Modes whose cup goes on from race to race.
bool KeepsCup(int mode)
{
    return mode == GM_CAREER || mode == GM_ONLINE_MULTIPLAYER || mode == GM_PARTY || mode == GM_TOURNAMENT ||
           mode == GM_SPLITSCREEN;
}

void CopyName(const std::u16string& name, char16_t (&out)[16])
{
    std::ranges::fill(out, u'\0');
    std::ranges::copy(std::u16string_view(name).substr(0, std::size(out) - 1), out);
}

// From 0 to count - 1; there must be one.
int DrawBelow(int count)
{
    return static_cast<int>(SharedRandom().Draw() % static_cast<uint32_t>(count));
}
} // namespace

RaceEntry::RaceEntry(RaceRecords& records, LevelSettings& level, PlayerProfile& profile,
                     CareerProgress& career)
    : records(records), level(level), profile_(profile), career_(career)
{
}

void RaceEntry::Choose()
{
    records.postRace = {};
    records.awards = {};
    ChooseEvent();
    level.Read(*GetScriptHost()->GetState(), records.preRace);
    CupManager& cups = *GetCupManager();
    if (records.preRace.mode == GM_CAREER)
        level.aiHandicapLevel = cups.GetRaceAIHandicapLevel(cups.currentRace);
    SetUpPlayerInfo();
    if (cups.IsActive() && records.preRace.mode != GM_TEST)
        cups.numDrivers = CountParticipants();
}

int RaceEntry::CountParticipants() const
{
    return CountPlayersOfType(PLAYERTYPE_LOCAL) + CountPlayersOfType(PLAYERTYPE_SIMULATED) +
           CountPlayersOfType(PLAYERTYPE_AI) + CountPlayersOfType(PLAYERTYPE_REMOTE);
}

void RaceEntry::ChooseEvent()
{
    CupManager& cups = *GetCupManager();
    PreRace& race = records.preRace;
    if (!KeepsCup(race.mode))
        cups.Clear();
    if (race.mode == GM_CAREER)
        ChooseCareerEvent();
    if (race.mode == GM_INSTANT_ACTION)
        ChooseInstantAction();
    // A race that was left is run again.
    const bool keepsOrder =
        race.mode == GM_PARTY || race.mode == GM_TOURNAMENT || race.mode == GM_SPLITSCREEN;
    if (keepsOrder && cups.IsRaceCompleted(cups.currentRace))
        AdvanceCup();

    if (const CupManager::Race* next = cups.FindRace(cups.currentRace); next && race.mode != GM_TEST)
    {
        race.level = next->level;
        race.laps = next->laps;
    }
}

// Where the way forks the menus have asked; elsewhere an old answer must not end the cup.
void RaceEntry::AdvanceCup()
{
    CupManager& cups = *GetCupManager();
    const int choice = records.preRace.cupChoice;
    cups.AdvanceRace(cups.HasNextRace(choice) ? choice : 0);
}

void RaceEntry::ChooseCareerEvent()
{
    ProfileBlock& block = profile_.block;
    PreRace& race = records.preRace;
    const ScriptState& scripts = *GetScriptHost()->GetState();
    const int racesRun = block.cup.racesRun;
    if (block.activeCup.value != 0 && racesRun != 0)
    {
        // The cup goes on, also for a career that was just loaded.
        career_.RestoreCup(scripts);
        race.raceClass = block.activeClass;
        race.cup = block.activeCup.GetCup();
        race.event = block.activeCup.GetEvent();
        AdvanceCup();
        return;
    }
    block.activeClass = static_cast<uint8_t>(race.raceClass);
    block.activeCup = race.cup ? CupOrEvent::Cup(race.cup) : CupOrEvent::Event(race.event);
    if (!career_.LoadCup(scripts))
    {
        block.activeCup = {};
        GetCupManager()->Clear();
    }
}

// Any open car in a race of its class.
void RaceEntry::ChooseInstantAction()
{
    std::vector<int> cars;
    for (int car = 0; car < profile_.garage.GetNumCars(); ++car)
    {
        const int carClass = profile_.garage.GetCarClass(car);
        if (!profile_.garage.IsCarLocked(car) && carClass >= 1 && carClass <= 3)
            cars.push_back(car);
    }
    if (cars.empty())
        return;
    PreRace& race = records.preRace;
    race.car = cars[DrawBelow(static_cast<int>(cars.size()))];
    race.carSkin = DrawBelow(kSkins) + 1;

    const CareerClass& careerClass = *profile_.GetClass(profile_.garage.GetCarClass(race.car));
    const ScriptState& scripts = *GetScriptHost()->GetState();
    const ScriptStackGuard guard(scripts);
    if (careerClass.numCups == 0)
        return;
    const ScriptValueRef cups = scripts.GetGlobal(careerClass.name.c_str()).GetField("Cups");
    const ScriptValueRef races =
        ScriptValueRef::FromIndex(cups, DrawBelow(careerClass.numCups) + 1).GetField("Races");
    if (!races.IsTable() || races.Length() == 0)
        return;
    const ScriptValueRef chosen = ScriptValueRef::FromIndex(races, DrawBelow(races.Length()) + 1);
    race.level = chosen.GetFieldInt("Level");
    race.laps = chosen.GetFieldInt("Laps");
}

int RaceEntry::CountPlayersOfType(int type) const
{
    return static_cast<int>(std::ranges::count(records.playerInfo, type, &PlayerInfo::type));
}

void RaceEntry::SetUpPlayerInfo()
{
    const int others = GetSettings().numPlayers - 1;
    switch (records.preRace.mode)
    {
    case GM_CAREER:
    case GM_SINGLE_RACE:
        SetUpLocalPlayer(true);
        AddComputerPlayers(kMaxPlayers - 1);
        break;
    case GM_INSTANT_ACTION:
    case GM_DEVELOPER:
    case GM_TOURNAMENT:
        SetUpLocalPlayer(false);
        AddComputerPlayers(others);
        break;
    case GM_TIME_ATTACK:
    case GM_CRASHTEST_DUMMY:
    case GM_TEST:
        SetUpLocalPlayer(false);
        break;
    default:
        break; // as the menus filled them
    }
    // The computer drivers' skill follows the car's class.
    if (level.rules != GR_STUNT)
        records.preRace.raceClass = profile_.garage.GetCarAIClass(records.playerInfo[0].car);
}

void RaceEntry::SetUpLocalPlayer(bool fromProfile)
{
    const PreRace& race = records.preRace;
    const ProfileBlock& block = profile_.block;
    for (PlayerInfo& info : records.playerInfo)
        info = {};
    PlayerInfo& player = records.playerInfo[0];
    player.type = PLAYERTYPE_LOCAL;
    player.charType = fromProfile || race.mode == GM_TEST ? block.gender : 0;
    player.car = race.car;
    player.carSkin = std::max(race.carSkin, 1);
    CopyName(profile_.GetName(), player.name);
    if (!fromProfile || level.rules == GR_STUNT || race.mode == GM_SINGLE_RACE)
        return;
    player.car = std::max(block.activeCar - 1, 0);
    if (player.car < profile_.garage.GetNumCars())
        player.carSkin = profile_.garage.entries[player.car].skin;
}

void RaceEntry::AddComputerPlayers(int count)
{
    if (level.rules == GR_TEST)
        return;
    const int first = CountPlayersOfType(PLAYERTYPE_LOCAL);
    const bool stunt = level.rules == GR_STUNT;
    for (int n = 0; n < std::clamp(count, 0, kMaxPlayers - first); ++n)
    {
        PlayerInfo& player = records.playerInfo[first + n];
        player.type = stunt ? PLAYERTYPE_SIMULATED : PLAYERTYPE_AI;
        CopyName(Translator::Lookup(kFirstAIName + n % kAINames), player.name);
        if (stunt)
            player.car = kFirstStuntCar + n % kStuntCars;
    }
}

std::vector<std::unique_ptr<Player>> RaceEntry::CreatePlayers()
{
    std::vector<std::unique_ptr<Player>> players;
    for (int record = 0; record < kMaxPlayers; ++record)
    {
        const PlayerInfo& info = records.playerInfo[record];
        const bool local = info.type == PLAYERTYPE_LOCAL;
        if (!local && info.type != PLAYERTYPE_AI)
            continue;
        std::unique_ptr<Player> player = local ? CreateLocalPlayer(record) : CreateAIPlayer(record);
        player->name = info.name;
        player->controls.automaticGearbox = !GetSettings().game.manualTransmission;
        player->upgrades = ChooseUpgrades(record);
        player->laps = records.preRace.laps;
        player->nitroMultiplier = records.preRace.nitroMultiplier;
        player->damageMultiplier = records.preRace.damageMultiplier;
        player->ApplyRules(level.rules);
        players.push_back(std::move(player));
    }
    if (level.rules != GR_STUNT)
        ShuffleGrid(players);
    return players;
}

int RaceEntry::GetChosenController()
{
    const int chosen = GetSettings().control.controller;
    return GetInputManager()->GetController(chosen) ? chosen : 0;
}

std::unique_ptr<Player> RaceEntry::CreateLocalPlayer(int record) const
{
    const PlayerInfo& info = records.playerInfo[record];
    auto player = GetSettings().computerDrives && level.rules != GR_STUNT
                      ? std::make_unique<DemoDriver>(record + 1, record + 1, 0)
                      : std::make_unique<Player>(record + 1);
    player->controller = GetChosenController();
    player->controls.locked = true;
    player->carIndex = info.car;
    player->carSkin = level.rules == GR_STUNT ? 1 : info.carSkin;
    player->charType = records.preRace.mode == GM_PARTY ? profile_.block.gender : info.charType;
    const int place = records.preRace.mode == GM_PARTY
                          ? record
                          : static_cast<int>(std::count_if(
                                std::begin(records.playerInfo), records.playerInfo + record,
                                [](const PlayerInfo& before) { return before.type == PLAYERTYPE_LOCAL; }));
    player->colour = ColourOf(place);
    return player;
}

std::unique_ptr<Player> RaceEntry::CreateAIPlayer(int record)
{
    PlayerInfo& info = records.playerInfo[record];
    const int number = record - CountPlayersOfType(PLAYERTYPE_LOCAL);
    const int profileNumber = number % GetSettings().numAIProfiles + 1;
    auto player =
        std::make_unique<AIPlayer>(record + 1, profileNumber, std::max(records.preRace.raceClass - 1, 0));
    player->colour = ColourOf(record);
    info.car = player->carIndex;
    info.carSkin = player->carSkin;
    return player;
}

UpgradeModifiers RaceEntry::ChooseUpgrades(int record) const
{
    const PlayerInfo& info = records.playerInfo[record];
    const int raceMode = records.preRace.mode;
    const bool isOwnCar = info.type == PLAYERTYPE_LOCAL && (raceMode == GM_CAREER || raceMode == GM_TEST);
    return isOwnCar && level.rules != GR_STUNT
               ? profile_.garage.GetProfileUpgradeModifiers(info.car)
               : profile_.garage.GetUpgradeModifiers(info.car, ChooseUpgradeLevel(record));
}

// From 0, stock, to 1.
float RaceEntry::ChooseUpgradeLevel(int record) const
{
    const PlayerInfo& info = records.playerInfo[record];
    const bool local = info.type == PLAYERTYPE_LOCAL;
    const int raceMode = records.preRace.mode;
    if (level.rules == GR_STUNT)
        return 0.0f;
    if (raceMode == GM_CAREER || raceMode == GM_TEST)
        return GetCupManager()->GetRaceAIUpgradeLevel(GetCupManager()->currentRace);
    if (info.carUpgrades >= 1 && info.carUpgrades <= 3)
        return 0.5f * static_cast<float>(info.carUpgrades - 1);

    std::string key = raceMode == GM_SINGLE_RACE      ? "SingleRace"
                      : raceMode == GM_INSTANT_ACTION ? "InstantAction"
                      : raceMode == GM_SPLITSCREEN    ? "SplitScreen"
                                                      : "";
    key += local ? "Player" : "AI";
    PropertyDb* levels = PropertyDb::GetRoot()->GetTable("Settings.UpgradeLevels");
    return levels->HasProperty(key.c_str()) ? levels->GetFloat(key.c_str()) : 0.0f;
}

void RaceEntry::ShuffleGrid(std::span<const std::unique_ptr<Player>> players) const
{
    const CupManager& cups = *GetCupManager();
    const int count = static_cast<int>(players.size());
    if (cups.IsActive())
    {
        // The leader of the cup starts last; before its first race that is the first player.
        for (const auto& player : players)
        {
            const auto end = cups.standings.begin() + std::min(cups.numDrivers, CupManager::kDrivers);
            const auto place = std::find_if(cups.standings.begin(), end,
                                            [&player](const CupManager::Standing& s)
                                            { return s.driver == player->index - 1; });
            player->startPosition =
                place == end ? count + 1 : count - static_cast<int>(place - cups.standings.begin());
        }
        return;
    }

    std::vector<int> positions(std::max(count, 1));
    std::iota(positions.begin(), positions.end(), 1);
    if (records.preRace.mode != GM_ONLINE_MULTIPLAYER)
        for (int i = count; i >= 2; --i)
            std::swap(positions[i - 1], positions[DrawBelow(i)]);
    for (int i = 0; i < count; ++i)
        players[i]->startPosition = positions[i];
}
