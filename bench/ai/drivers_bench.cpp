#include "ai/ai_player.h"
#include "support/row.h"
#include "support/test_race.h"
#include "vehicle/car.h"

// Seven computer drivers in mid-race: what they perceive and decide in a step, compared with the physics step
// of their cars.

namespace
{
struct Traffic
{
    Traffic()
    {
        for (int i = 1; i <= 7; ++i)
            drivers.push_back(&static_cast<AIPlayer&>(race.Add(std::make_unique<AIPlayer>(i, i, 1))));
        race.Start();
        race.Run(20);
    }

    void Think()
    {
        PhysicsWorld& physics = race.session->world;
        for (AIPlayer* driver : drivers)
            driver->FollowRoad();
        for (AIPlayer* driver : drivers)
            driver->StepUpdate(physics);
        for (AIPlayer* driver : drivers)
            driver->UpdateSenses();
        for (AIPlayer* driver : drivers)
            driver->Think();
        for (AIPlayer* driver : drivers)
            driver->StepControls();
    }

    void Drive()
    {
        for (AIPlayer* driver : drivers)
            driver->car->PreStep();
        for (AIPlayer* driver : drivers)
            driver->car->ApplyChassisForces();
        race.session->world.Step();
        for (AIPlayer* driver : drivers)
        {
            driver->car->IntegrateStep();
            driver->car->UpdateMotion();
            driver->car->AdvanceStepTime();
        }
    }

    TestRace race{{}};
    std::vector<AIPlayer*> drivers;
};

const BenchRegistration
    drivers({"drivers", []
             {
                 auto traffic = std::make_shared<Traffic>();
                 return BenchRow::Sides{[traffic] { traffic->Think(); }, [traffic] { traffic->Drive(); }};
             }});
} // namespace
