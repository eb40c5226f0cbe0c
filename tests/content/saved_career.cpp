#include "content/saved_career.h"

#include "content/career_run.h"
#include "race/saved_replay.h"
#include "support/counting_device.h"

#include <algorithm>

namespace fs = std::filesystem;

void PlayFirstClass(GameWorld& world)
{
    PlayerProfile& profile = world.flow->profile;
    profile.block.activeCar = 1;
    profile.garage.SetCarPurchased(0, true);
    profile.SetCupPosition(1, 1, 1);
    profile.SetCupPosition(1, 2, 3);
    profile.SetEventPosition(1, 1, 2);
    profile.SetEventLocked(1, 2, false);
    profile.SetCupLocked(1, 3, false);
}

void PlayEverything(GameWorld& world)
{
    PlayerProfile& profile = world.flow->profile;
    PlayFirstClass(world);
    std::ranges::fill(profile.positions, uint8_t{1});
    profile.SetClassLocked(PlayerProfile::kFinals, false);
}

namespace
{
// Plays the career's next race, keeps its replay and saves the career.
void RaceOnce(GameWorld& world)
{
    world.Menu("NextRace");
    TapKey(platform::VirtualKey::KEY_RETURN);
    world.RunUntil(GameFlow::STATE_RACE);
    world.Post({.id = EVENT_COUNTDOWN_SET});
    for (int pass = 0; pass < 100; ++pass)
        world.RunPass();
    EXPECT_TRUE(SaveReplay(world.flow->race->event, world.flow->race->session));
    world.FinishRace(2);
    BackToNextRace(world);
}
} // namespace

SavedCareer::SavedCareer(CareerStage stage)
{
    fs::create_directory("Savegame");
    fs::create_directory("Replays");
    if (stage == NEW_CAREER)
        return;
    const CountingDevice device;
    GameWorld world(GameWorld::WHOLE);
    RaceOnce(world);
    GameWorld::Execute("Career.MoveDriver(1)");
    stage == MIDDLE_CAREER ? PlayFirstClass(world) : PlayEverything(world);
    world.flow->profile.block.money = 20'000;
    GameWorld::Execute("Career.ChooseCup()");
    RaceOnce(world);
    for (const char* kept : {"Savegame", "Replays"})
        fs::copy(kept, folder_.Path() / kept, fs::copy_options::recursive);
}

GameWorldExtras SavedCareer::Extras() const
{
    return {.pads = 2, .saves = folder_.Path() / "Savegame", .replays = folder_.Path() / "Replays"};
}
