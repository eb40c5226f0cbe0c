#include "ai/ai_player.h"
#include "core/mersenne_twister.h"
#include "render/pixel_counter.h"
#include "support/counting_device.h"
#include "support/game_world.h"
#include "support/processor_time.h"
#include "support/row.h"
#include "vehicle/car.h"

#include <cstdio>

// What a frame of a race costs: the CPU time, compared with a sixtieth of a second, and how much a graphics
// card has to draw.

namespace
{
constexpr int kWidth = 1280, kHeight = 720;

struct Detail
{
    const char* name;
    int views;
    bool finest;
    int level; // LOD of the track's trees
    int visibility;
};

// The whole game in a race of eight burning cars, seen from the back of the grid.
class BurningRace
{
public:
    explicit BurningRace(const Detail& detail)
    {
        auto& visual = GetSettings().visual;
        visual.alphaBlend = visual.sunFlare = detail.finest;
        visual.trackDetail = detail.level;
        visual.visibility = detail.visibility;
        for (int i = 0; i < kMaxPlayers; ++i)
            world_.flow->records.playerInfo[i] = {
                .car = i % 5, .type = i < detail.views ? PLAYERTYPE_LOCAL : PLAYERTYPE_AI};
        world_.Next() = {
            .mode = detail.views > 1 ? GM_SPLITSCREEN : GM_SINGLE_RACE, .level = GameWorld::kRace, .laps = 3};
        SharedRandom().Seed(1); // for the grid's random order
        world_.EnterRace();
        GetEventManager()->SendEvent({.id = EVENT_COUNTDOWN_SET, .arg = 1000});
        for (int i = 0; i < 75 && GetRaceStatus().clock < 2000; ++i)
            Run(40);
    }
    ~BurningRace() { world_.BackToMenus(); }

    void Run(int ms)
    {
        for (const auto& player : world_.flow->race->session.Players())
            player->car->damage.level = 0.95f;
        GameWorld::timeNs += (ms - 10) * 1'000'000ull;
        world_.RunPass();
    }
    void Draw() { world_.flow->race->Render(10); }

private:
    GameWorld world_{GameWorld::WHOLE};
};

std::string DescribeFrames()
{
    constexpr Detail kDetails[] = {{"lowest detail", 1, false, 0, 0},
                                   {"medium detail", 1, true, 1, 50},
                                   {"highest detail", 1, true, 2, 100},
                                   {"four views at medium detail", 4, true, 1, 50}};
    std::string text = "frame, draws, triangles, screens of solid, blended and prepared pixels";
    for (const Detail& detail : kDetails)
    {
        PixelCounter device(kWidth, kHeight);
        BurningRace race(detail);
        device.Begin();
        race.Draw();
        const PixelCounter::Picture picture = device.End();
        char line[200];
        std::snprintf(line, sizeof line, "\n%s, %d, %d, %.1f, %.1f, %.1f", detail.name, picture.draws,
                      picture.triangles, picture.solid, picture.blended, picture.prepared);
        text += line;
    }
    return text;
}

struct CountedRace
{
    CountingDevice device{kWidth, kHeight};
    BurningRace race{{"", 1, true, 2, 100}};
};

const BenchRegistration frame({"race-frame",
                               []
                               {
                                   auto counted = std::make_shared<CountedRace>();
                                   return BenchRow::Sides{[counted] { counted->race.Draw(); },
                                                          [] { WasteProcessorTime(1.0 / 60); },
                                                          [counted] { counted->race.Run(10); }};
                               },
                               nullptr, nullptr, DescribeFrames});
} // namespace
