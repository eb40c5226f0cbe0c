/*
 * Times the entry into a race, with the reading of files as its yardstick. One Loading object
 * keeps the device and the world alive for both sides. Enter builds the race and runs a first
 * pass, and Leave goes back to the menus so that the next Enter starts from there.
 */
#include "core/mersenne_twister.h"
#include "render/bare_opengl.h"
#include "support/game_world.h"
#include "support/loaded_files.h"
#include "support/row.h"

// From Enter in the menu to the start box over the first frame of a race of eight.

namespace
{
class Loading
{
public:
    void Enter()
    {
        SharedRandom().Seed(1); // for the grid's random order
        world_.Next() = {.mode = GM_SINGLE_RACE, .level = GameWorld::kRace, .laps = 3};
        world_.EnterRace();
        world_.RunPass();
        // Waits until the commands have been carried out, so the time includes their execution and
        // not just their queueing.
        glFinish();
    }
    void Leave()
    {
        // Without a race, leaving does nothing.
        if (world_.flow->race)
            world_.BackToMenus();
    }

private:
    std::unique_ptr<KDX9Device> device_ = OpenBenchDevice();
    GameWorld world_{GameWorld::WHOLE};
};

const BenchRegistration race({"load-race", []
                              {
                                  const auto loading = std::make_shared<Loading>();
                                  loading->Enter();
                                  loading->Leave();
                                  const auto files =
                                      std::make_shared<LoadedFiles>([loading] { loading->Enter(); });
                                  return BenchRow::Sides{[loading] { loading->Enter(); },
                                                         [files] { files->Read(); },
                                                         [loading] { loading->Leave(); }};
                              }});
} // namespace
