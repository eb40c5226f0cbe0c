#include "support/asked.h"
#include "support/counting_device.h"
#include "support/damage.h"
#include "support/game_world.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
struct DamagedSaves : testing::Test
{
    void Do(int event)
    {
        world.Post({.id = event});
        for (int pass = 0; pass < 5; ++pass)
            world.RunPass();
    }

    CountingDevice device;
    GameWorld world;
};
} // namespace

// Plays the next race of a cup in progress, whatever the damage did to the career or the high scores.
// DAMAGE=1000 tries that many.
TEST_F(DamagedSaves, AreRefusedOrPlayedOn)
{
    const PreRace cup{.mode = GM_CAREER, .raceClass = 1, .cup = 1};
    world.Next() = cup;
    world.Race(2);
    Do(EVENT_SAVEFLOW_SAVEPLAYERPROFILE);

    const int damages = Asked("DAMAGE", 50);
    std::mt19937 random(7);
    for (int number = 0; number < damages; ++number)
    {
        const std::string path = number % 4 ? "Savegame/player001.sav" : "Savegame/options.sav";
        SCOPED_TRACE(path + ", damage " + std::to_string(number));
        const Bytes good = KCORE::File::ReadAll(path, KCORE::OPEN_DISK_ONLY);
        constexpr size_t kInUse = 700; // bytes; the rest of such a young career is empty
        Bytes front(good.begin(), good.begin() + kInUse);
        for (int i = 0; i < 4; ++i)
            Garble(front, random);
        Bytes damaged = good;
        std::ranges::copy(front, damaged.begin());
        ASSERT_TRUE(KCORE::WriteWholeFile(path, damaged));
        Do(EVENT_SAVEFLOW_LOADPLAYERPROFILE);
        world.Next() = cup;
        world.Race(static_cast<int>(random() % 8) + 1);
        ASSERT_TRUE(KCORE::WriteWholeFile(path, good));
    }
}
