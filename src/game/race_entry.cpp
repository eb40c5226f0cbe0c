// Turns what the menus left in the race's records into players on a grid.

#include "ai/ai_player.h"
#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/palette.h"
#include "app/settings.h"
#include "app/translator.h"
#include "audio/sound_system.h"
#include "camera/camera_manager.h"
#include "career/cup_manager.h"
#include "core/input_manager.h"
#include "core/mersenne_twister.h"
#include "core/property_db.h"
#include "frontend/loading_screen.h"
#include "game/game_flow.h"
#include "game/race_state.h"
#include "race/game_mode.h"
#include "race/race_session.h"
#include "render/render_device.h"
#include "render/sprite_sheet.h"
#include "script/script_host.h"
#include "vehicle/player.h"
#include "world/track.h"

#include <algorithm>
#include <numeric>

namespace
{
constexpr int kSkins = 5;
constexpr int kFirstStuntCar = 34, kStuntCars = 5;
constexpr int kFirstAIName = 1071, kAINames = 7; // phrases
constexpr int kFirstPlayerColour = 64;           // of the palette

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

void GameFlow::EnterRace()
{
    frameTimer_.SetShifts(0, 0);
    controllerWatch_.mode = ControllerWatch::OFF;
    records.postRace = {};
    records.awards = {};
    AcquireSpriteSheetRegistry();
    musicPanel_.Create();

    ChooseEvent();
    level.Read(*GetScriptHost()->GetState(), records.preRace);
    if (records.preRace.mode == GM_CAREER)
        level.aiHandicapLevel = GetCupManager()->GetRaceAIHandicapLevel(GetCupManager()->currentRace);
    mode = std::make_unique<GameMode>();
    SetUpPlayerInfo();

    AcquireLoadingScreen();
    GetLoadingScreen()->Start(SoundSystem::Update);

    const int local = CountPlayersOfType(PLAYERTYPE_LOCAL);
    const int total = local + CountPlayersOfType(PLAYERTYPE_SIMULATED) + CountPlayersOfType(PLAYERTYPE_AI) +
                      CountPlayersOfType(PLAYERTYPE_REMOTE);
    const PreRace& race = records.preRace;
    const bool stunt = level.rules == GR_STUNT;
    if (GetCupManager()->IsActive() && race.mode != GM_TEST)
        GetCupManager()->numDrivers = total;

    session =
        std::make_unique<RaceSession>(RaceSession::Parameters{race.level, 1, race.weather, total, stunt});
    const int views = race.mode == GM_SPLITSCREEN ? std::clamp(local, 1, 4) : 1;
    session->SetViewportLayout(views, GetRenderDevice()->screenWidth, GetRenderDevice()->screenHeight);
    SetRaceSession(session.get());
    GetEventManager()->AddListener(OnPlayerEvent, EVENTTYPE_PLAYER, this);

    CreatePlayers();
    if (!stunt)
        ShuffleGrid();
    AcquireCameraManager();
    GetCameraManager()->CreatePlayerCameras(race.mode == GM_PARTY ? 1 : local);
    mode->CreateScores(total, race.laps);

    raceState_ =
        std::make_unique<RaceState>(*session, TrackPaths{level.gfxSetPath, level.trackPath, level.stagePath});
    GetInputManager()->SetMode(InputManager::GAME_INPUT);
    GetInputManager()->Update();
    GetEventManager()->SendEvent({.id = EVENT_RACE_ENTERED});
}

void GameFlow::ChooseEvent()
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
void GameFlow::AdvanceCup()
{
    CupManager& cups = *GetCupManager();
    const int choice = records.preRace.cupChoice;
    cups.AdvanceRace(cups.HasNextRace(choice) ? choice : 0);
}

void GameFlow::ChooseCareerEvent()
{
    ProfileBlock& block = profile.block;
    PreRace& race = records.preRace;
    const ScriptState& scripts = *GetScriptHost()->GetState();
    const int racesRun = block.cup.racesRun;
    if (block.activeCup.value != 0 && racesRun != 0)
    {
        // The cup goes on, also for a career that was just loaded.
        career.RestoreCup(scripts);
        race.raceClass = block.activeClass;
        race.cup = block.activeCup.GetCup();
        race.event = block.activeCup.GetEvent();
        AdvanceCup();
        return;
    }
    block.activeClass = static_cast<uint8_t>(race.raceClass);
    block.activeCup = race.cup ? CupOrEvent::Cup(race.cup) : CupOrEvent::Event(race.event);
    if (!career.LoadCup(scripts))
    {
        block.activeCup = {};
        GetCupManager()->Clear();
    }
}

// Any open car in a race of its class.
void GameFlow::ChooseInstantAction()
{
    std::vector<int> cars;
    for (int car = 0; car < profile.garage.GetNumCars(); ++car)
    {
        const int carClass = profile.garage.GetCarClass(car);
        if (!profile.garage.IsCarLocked(car) && carClass >= 1 && carClass <= 3)
            cars.push_back(car);
    }
    if (cars.empty())
        return;
    PreRace& race = records.preRace;
    race.car = cars[DrawBelow(static_cast<int>(cars.size()))];
    race.carSkin = DrawBelow(kSkins) + 1;

    const CareerClass& careerClass = *profile.GetClass(profile.garage.GetCarClass(race.car));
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

int GameFlow::CountPlayersOfType(int type) const
{
    return static_cast<int>(std::ranges::count(records.playerInfo, type, &PlayerInfo::type));
}

void GameFlow::SetUpPlayerInfo()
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
        records.preRace.raceClass = profile.garage.GetCarAIClass(records.playerInfo[0].car);
}

void GameFlow::SetUpLocalPlayer(bool fromProfile)
{
    const PreRace& race = records.preRace;
    const ProfileBlock& block = profile.block;
    for (PlayerInfo& info : records.playerInfo)
        info = {};
    PlayerInfo& player = records.playerInfo[0];
    player.type = PLAYERTYPE_LOCAL;
    player.charType = fromProfile || race.mode == GM_TEST ? block.gender : 0;
    player.car = race.car;
    player.carSkin = std::max(race.carSkin, 1);
    CopyName(profile.GetName(), player.name);
    if (!fromProfile || level.rules == GR_STUNT || race.mode == GM_SINGLE_RACE)
        return;
    player.car = std::max(block.activeCar - 1, 0);
    if (player.car < profile.garage.GetNumCars())
        player.carSkin = profile.garage.entries[player.car].skin;
}

void GameFlow::AddComputerPlayers(int count)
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

void GameFlow::CreatePlayers()
{
    for (int record = 0; record < kMaxPlayers; ++record)
    {
        const PlayerInfo& info = records.playerInfo[record];
        const bool local = info.type == PLAYERTYPE_LOCAL;
        if (!local && info.type != PLAYERTYPE_AI)
            continue;
        std::unique_ptr<Player> player = local ? CreateLocalPlayer(record) : CreateAIPlayer(record);
        player->name = info.name;
        player->controls.automaticGearbox = !GetSettings().game.manualTransmission;
        player->upgradeLevel = ChooseUpgradeLevel(record);
        session->AddPlayer(player.get(), local && records.preRace.mode != GM_PARTY);
        players.push_back(std::move(player));
    }
}

// The player's own choice while it is plugged in, else the keyboard.
int GameFlow::GetChosenController()
{
    const int chosen = GetSettings().control.controller;
    return GetInputManager()->GetController(chosen) ? chosen : 0;
}

std::unique_ptr<Player> GameFlow::CreateLocalPlayer(int record)
{
    const PlayerInfo& info = records.playerInfo[record];
    auto player = std::make_unique<Player>(record + 1);
    player->controller = GetChosenController();
    player->controls.locked = true;
    player->carIndex = info.car;
    player->carSkin = level.rules == GR_STUNT ? 1 : info.carSkin;
    player->charType = records.preRace.mode == GM_PARTY ? profile.block.gender : info.charType;
    const int place = records.preRace.mode == GM_PARTY ? record : session->GetNumLocalPlayers();
    player->colour = GetPaletteColour(kFirstPlayerColour + (place == 0 ? 0 : place + 1));
    return player;
}

std::unique_ptr<Player> GameFlow::CreateAIPlayer(int record)
{
    PlayerInfo& info = records.playerInfo[record];
    const int number = record - CountPlayersOfType(PLAYERTYPE_LOCAL);
    const int profileNumber = number % GetSettings().numAIProfiles + 1;
    auto player =
        std::make_unique<AIPlayer>(record + 1, profileNumber, std::max(records.preRace.raceClass - 1, 0));
    info.car = player->carIndex;
    info.carSkin = player->carSkin;
    return player;
}

// From 0, stock, to 1. A career's own car has the upgrades of its garage instead.
float GameFlow::ChooseUpgradeLevel(int record) const
{
    const PlayerInfo& info = records.playerInfo[record];
    const bool local = info.type == PLAYERTYPE_LOCAL;
    const int raceMode = records.preRace.mode;
    if (level.rules == GR_STUNT)
        return 0.0f;
    if (raceMode == GM_CAREER || raceMode == GM_TEST)
        return local ? 0.0f : GetCupManager()->GetRaceAIUpgradeLevel(GetCupManager()->currentRace);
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

void GameFlow::ShuffleGrid()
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

int GameFlow::OnPlayerEvent(const GameEvent* event, void* gameFlow)
{
    for (const auto& player : static_cast<GameFlow*>(gameFlow)->players)
        if (player->index == event->arg)
            player->OnEvent(*event);
    return 0;
}
