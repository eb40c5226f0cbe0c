#include "support/test_race.h"

#include "core/mersenne_twister.h"
#include "race/game_mode.h"
#include "script/script_state.h"
#include "vehicle/car.h"
#include "world/race_track.h"

TestRace::TestRace(const Event& options) : device_(std::in_place)
{
    event.seed = options.seed;
    event.race = {.mode = GM_SINGLE_RACE,
                  .rules = options.rules,
                  .derbyType = options.derbyType,
                  .level = options.level,
                  .laps = options.laps};
    ScriptState scripts;
    scripts.RunFile("data/Scripts/Levels.ked");
    LevelSettings& level = event.level;
    level.Read(scripts, event.race);
    GetHighScoreManager()->racingLevels = GetHighScoreManager()->derbyLevels = {options.level};
    status = event.MakeStatus();

    GetEventManager()->AddListener(OnRaceFlow, ~0u, this); // ahead of the mode's listener
    mode = GameMode::Create(event, results);
    session.emplace(RaceSession::Parameters{{level.gfxSetPath, level.trackPath, level.stagePath},
                                            event.race.weather,
                                            options.handicap ? options.handicap : level.aiHandicapLevel},
                    status, mode.get());
    GetEventManager()->AddListener(OnEvent, ~0u, this);
}

TestRace::~TestRace()
{
    GetEventManager()->RemoveListener(OnEvent);
    GetEventManager()->RemoveListener(OnRaceFlow);
    session.reset();
    mode.reset();
    for (const int group : {TEXTURES_CARS, TEXTURES_TRACK, TEXTURES_FRONT_END})
        GetTextureManager()->ReleaseGroup(group);
}

Player& TestRace::Add(std::unique_ptr<Player> added)
{
    Player& player = *added;
    player.startPosition = session->GetNumPlayers() + 1;
    player.laps = event.race.laps;
    player.ApplyRules(status.rules);
    session->AddPlayer(std::move(added), player.GetType() == PLAYERTYPE_LOCAL);
    return player;
}

void TestRace::Start(int32_t countdownMs)
{
    EventManager& events = *GetEventManager();
    if (!session->GetTrack())
    {
        session->SetViewportLayout(1, 640, 480);
        GetCameraManager()->CreatePlayerCameras(session->GetNumLocalPlayers());
        for (int i = 0; i < session->GetNumLocalPlayers(); ++i)
            GetCameraManager()->GetEntry(i).SetPlayer(session->GetLocalPlayer(i));
        mode->CreateScores(session->GetNumPlayers(), event.race.laps, session->Players());
        session->Load(nullptr);
    }
    SharedRandom().Seed(event.seed);
    isOver_ = false;
    events.SendEvent({.id = EVENT_RACE_RESTART});
    events.SendEvent({.id = EVENT_COUNTDOWN_SET, .arg = countdownMs});
}

void TestRace::OnRaceFlow(const GameEvent* event, void* self)
{
    static_cast<TestRace*>(self)->raceFlow_.OnEvent(*event);
}

void TestRace::OnEvent(const GameEvent* event, void* self)
{
    TestRace& run = *static_cast<TestRace*>(self);
    if (event->category == EVENTTYPE_RACE)
        run.session->OnEvent(*event);
    if (event->category == EVENTTYPE_PLAYER)
        for (const auto& player : run.session->Players())
            if (player->index == event->arg)
                player->OnEvent(*event);
    run.isOver_ |= event->id == EVENT_RACE_OVER;
    if (run.onEvent)
        run.onEvent(*event);
}

void TestRace::Frame(int ms)
{
    for (const auto& player : session->Players())
        player->controls.locked = !raceFlow_.MayDrive(*player, mode->FindScore(player->index), false);
    session->Update(ms);
    session->GetTrack()->scene.FlushPendingUpdates();
    mode->Update(status.clock);
    GetEventManager()->Dispatch(ms, status.clock);
}

void TestRace::Run(float seconds)
{
    for (int i = 0; i < static_cast<int>(seconds * 100.0f); ++i)
        Frame();
}

uint64_t HashOf(const RaceSession& session)
{
    uint64_t hash = 0xcbf29ce484222325;
    const auto add = [&hash](const void* data, size_t size)
    {
        for (size_t i = 0; i < size; ++i)
            hash = (hash ^ static_cast<const uint8_t*>(data)[i]) * 0x100000001b3;
    };
    for (const auto& player : session.Players())
    {
        const Car& car = *player->car;
        add(car.body.pose.m, sizeof car.body.pose.m);
        add(&car.body.linearVelocity, sizeof(Vector3));
        add(&car.damage.level, sizeof(float));
        add(&player->progress.progress, sizeof(float));
    }
    return hash;
}
