#include "ai/demo_driver.h"
#include "support/processor_time.h"
#include "support/row.h"
#include "support/test_race.h"

// A race of eight without rendering, second by second, compared with one per cent of real time.

namespace
{
struct WholeRace
{
    WholeRace()
    {
        for (int i = 1; i <= 8; ++i)
            race.Add(std::make_unique<AIPlayer>(i, (i - 1) % 7 + 1, 1));
        race.Start();
    }

    // The next second of three laps, and then of the same race again.
    void RunSecond()
    {
        if (race.Seconds() > 130.0f)
            race.Start();
        race.Run(1.0f);
    }

    TestRace race{{}};
};

const BenchRegistration
    second({"race-second", []
            {
                auto race = std::make_shared<WholeRace>();
                return BenchRow::Sides{[race] { race->RunSecond(); }, [] { WasteProcessorTime(0.01); }};
            }});

// The first ten seconds of it, over and over.
struct RaceStart
{
    RaceStart()
    {
        race.Add(std::make_unique<DemoDriver>(1, 1, 1)); // without a human it would be over
        for (int i = 2; i <= 8; ++i)
            race.Add(std::make_unique<AIPlayer>(i, (i - 1) % 7 + 1, 1));
        Live();
    }
    void Live()
    {
        race.Start();
        race.Run(kSeconds);
    }
    void Recorded()
    {
        GetEventManager()->SendEvent({.id = EVENT_REPLAY_LOADED});
        race.Run(kSeconds);
    }
    void Unrecorded()
    {
        race.Start();
        race.session->recorder.Stop();
        race.Run(kSeconds);
    }
    static constexpr float kSeconds = 10.0f;

    TestRace race{{}};
};

// Eight cars driven by their recordings, compared with the same cars live.
const BenchRegistration
    replay({"replay", []
            {
                auto start = std::make_shared<RaceStart>();
                return BenchRow::Sides{[start] { start->Recorded(); }, [start] { start->Live(); }};
            }});

// The cost of recording every race.
const BenchRegistration
    recording({"recording", []
               {
                   auto start = std::make_shared<RaceStart>();
                   return BenchRow::Sides{[start] { start->Live(); }, [start] { start->Unrecorded(); }};
               }});
} // namespace
