#include "content/race_run.h"
#include "support/row.h"
#include "vehicle/car.h"

#include <string>

// Seven computer drivers in the middle of a race: what they see and think in a step, beside
// the step of their cars.

namespace
{
struct Traffic
{
    Traffic()
    {
        while (race.Clock() < 20'000)
            race.Step();
    }

    void Think()
    {
        PhysicsWorld& physics = race.Session().world;
        for (AIPlayer* driver : race.drivers)
            driver->StepUpdate(physics);
        for (AIPlayer* driver : race.drivers)
            driver->UpdateSenses(true);
        for (AIPlayer* driver : race.drivers)
            driver->Think(physics);
        for (AIPlayer* driver : race.drivers)
            driver->StepControls(physics);
    }

    void Drive()
    {
        for (AIPlayer* driver : race.drivers)
            driver->car->PreStep();
        for (AIPlayer* driver : race.drivers)
            driver->car->ApplyChassisForces();
        race.Session().world.Step();
        for (AIPlayer* driver : race.drivers)
        {
            driver->car->IntegrateStep();
            driver->car->UpdateMotion();
            driver->car->AdvanceStepTime();
        }
    }

    RaceWorld world{DATA_SET};
    RaceRun race{{}};
};

const BenchRegistration
    drivers({"drivers", []
             {
                 auto traffic = std::make_shared<Traffic>();
                 return BenchRow::Sides{[traffic] { traffic->Think(); }, [traffic] { traffic->Drive(); }};
             }});
} // namespace
