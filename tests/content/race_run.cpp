#include "race_run.h"

#include "app/event_manager.h"
#include "camera/camera_manager.h"
#include "career/high_scores.h"
#include "core/file.h"
#include "core/mersenne_twister.h"
#include "render/texture_manager.h"
#include "script/script_state.h"
#include "world/track_ai.h"

#include <algorithm>
#include <filesystem>
#include <numeric>

namespace
{
constexpr int kCars = 8;

// Somebody at a keyboard, as far as the others can see.
class SteadyPlayer : public AIPlayer
{
public:
    using AIPlayer::AIPlayer;
    PlayerType GetType() const override { return PLAYERTYPE_LOCAL; }
};

void RunLevels(ScriptState& script)
{
    script.RunFile("data/scripts/Levels.ked");
}
} // namespace

RaceWorld::RaceWorld(const std::string& archive)
{
    KCORE::File::UseKFS(nullptr);
    KCORE::File::UseKFS(std::filesystem::absolute(archive).c_str());
    PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
    AcquireTextureManager();
    AcquireEventManager();
    AcquireTrackAI();
    AcquireCameraManager();
    AcquireHighScoreManager();
    ScriptState script;
    RunLevels(script);
    levels.Read(script);
}

RaceWorld::~RaceWorld()
{
    ReleaseHighScoreManager();
    ReleaseCameraManager();
    ReleaseTrackAI();
    ReleaseEventManager();
    ReleaseTextureManager();
    PropertyDb::Shutdown();
    KCORE::File::UseKFS(nullptr);
}

RaceRun::RaceRun(const Plan& plan)
{
    records_.preRace.level = plan.level;
    records_.preRace.numPlayers = kCars;
    ScriptState script;
    RunLevels(script);
    level.Read(script, records_.preRace);
    records_.preRace.laps = 3;
    status_.mode = GM_SINGLE_RACE;
    status_.rules = level.rules;
    status_.derbyType = DERBY_LMS;
    const bool isDerby = level.rules == GR_DERBY;

    SharedRandom().Seed(plan.seed);
    mode_ = GameMode::Create(records_);
    session_ = std::make_unique<RaceSession>(
        RaceSession::Parameters{{level.gfxSetPath, level.trackPath, level.stagePath}, 0, 2}, status_,
        mode_.get());
    session_->SetViewportLayout(1, 640, 480);

    // The player starts last, the others as it comes.
    std::vector<int> places(kCars - 1);
    std::iota(places.begin(), places.end(), 1);
    for (size_t i = places.size(); i > 1; --i)
        std::swap(places[i - 1], places[SharedRandom().Draw() % i]);
    places.insert(places.begin(), kCars);
    for (int i = 0; i < kCars; ++i)
    {
        std::unique_ptr<AIPlayer> driver;
        if (i == 0)
            driver = std::make_unique<SteadyPlayer>(1, 1, plan.skill);
        else
            driver = std::make_unique<AIPlayer>(i + 1, i, plan.skill);
        driver->startPosition = places[i];
        driver->laps = records_.preRace.laps;
        if (isDerby)
        {
            driver->progressKind = PROGRESS_DERBY;
            driver->respawnMode = RESPAWN_ANYWHERE;
            driver->ejectionMode = EJECTION_DERBY;
        }
        drivers.push_back(driver.get());
        session_->AddPlayer(std::move(driver), i == 0);
    }
    mode_->CreateScores(kCars, records_.preRace.laps, session_->Players());
    session_->Load(nullptr);

    GetEventManager()->AddListener(OnEvent, EVENTTYPE_PLAYER | EVENTTYPE_RACE, this);
    GetEventManager()->SendEvent({.id = EVENT_RACE_RESTART});
    GetEventManager()->SendEvent({.id = EVENT_COUNTDOWN_SET, .arg = 3000});
    drivers[0]->slideTrust = plan.playersTrust;
}

RaceRun::~RaceRun()
{
    GetEventManager()->RemoveListener(OnEvent);
}

int RaceRun::OnEvent(const GameEvent* event, void* run)
{
    RaceRun& race = *static_cast<RaceRun*>(run);
    if (event->category & EVENTTYPE_RACE)
        race.session_->OnEvent(*event);
    else if (event->arg >= 1 && event->arg <= kCars)
    {
        race.drivers[event->arg - 1]->OnEvent(*event);
        race.events.push_back(*event);
    }
    return 0;
}

void RaceRun::Step()
{
    constexpr int kStepMs = 10;
    session_->Update(kStepMs);
    mode_->Update(status_.clock);
    GetEventManager()->Dispatch(kStepMs, status_.clock);
}
