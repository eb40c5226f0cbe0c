#include "audio/car_sounds.h"
#include "audio/collision_sounds.h"
#include "audio/sound_system.h"
#include "core/file.h"
#include "core/property_db.h"
#include "platform/mixer.h"
#include "support/mounted_archive.h"
#include "support/row.h"

#include <cmath>
#include <memory>
#include <vector>

namespace
{
// Eight cars, one of them the player's own: the sounds of a race, without the race.
class Field
{
public:
    Field()
    {
        KCORE::File::UseKFS(DataSetPath().c_str());
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        SoundSystem::Init(platform::OUTPUT_MANUAL, 0, platform::SPEAKERS_STEREO, 44100, false);
        CollisionSounds::Load(false);
        for (int i = 0; i < kCars; ++i)
        {
            cars_.push_back(std::make_unique<CarSounds>());
            cars_[i]->Load("Rallion2.Cars.Car[" + std::to_string(i % 5) + "].EngineSound",
                           {.isOwn = i == 0, .wholeEngine = i == 0});
        }
        SoundSystem::LoadSampleBank();
        for (const auto& car : cars_)
            car->Start();
        KCORE::File::UseKFS(nullptr);
        for (int picture = 0; picture < 100; ++picture)
            Update();
    }
    ~Field()
    {
        cars_.clear();
        CollisionSounds::Free();
        SoundSystem::Shutdown();
        PropertyDb::Shutdown();
    }

    void Update()
    {
        constexpr int kFrameMs = 20;
        ++pictures_;
        CollisionSounds::Update(kFrameMs);
        SoundSystem::SetListener({}, {0, 0, 30}, {});
        for (int i = 0; i < kCars; ++i)
        {
            HeardCar car;
            const auto place = static_cast<float>(i);
            car.state.pose.SetTranslation({4 * place, 0, 3 * place});
            car.state.velocity = {0, 0, 30};
            car.state.rpm = 4500 + 2000 * std::sin(0.01f * static_cast<float>(pictures_) + place);
            car.state.throttle = 1;
            car.state.gear = car.engagedGear = 3;
            for (size_t wheel = 0; wheel < 4; ++wheel)
            {
                WheelContact& contact = car.state.wheels[wheel];
                contact.inContact = true;
                contact.load = 2900;
                contact.spinRate = 100;
                contact.radius = 0.3f;
                car.surfaceSounds[wheel] = pictures_ / 100 % 2 == 0 ? 1 : 3;
            }
            cars_[i]->Update(car, 2.5f, kFrameMs);
        }
        SoundSystem::Update();
    }
    void Mix() { SoundSystem::GetMixer().Render(left_, right_); }

private:
    static constexpr int kCars = 8;
    static constexpr int kFrames = 512; // one callback of a sound device

    std::vector<std::unique_ptr<CarSounds>> cars_;
    std::vector<float> left_ = std::vector<float>(kFrames), right_ = left_;
    int pictures_ = 0;
};

BenchRow::Sides UpdateField()
{
    auto field = std::make_shared<Field>();
    return {[field] { field->Update(); }, [field] { field->Mix(); }};
}

const BenchRegistration row({"race-sounds", UpdateField});
} // namespace
