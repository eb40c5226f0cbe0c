#include "core/file.h"
#include "film_strip.h"
#include "render/texture_manager.h"
#include "vehicle/car_lights.h"
#include "vehicle/car_model.h"
#include "vehicle/car_windows.h"

#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <optional>

namespace
{
constexpr int kCars = 5;

// One car out of the data set, without an engine and a driver.
struct ShownCar
{
    explicit ShownCar(int number, int skin = 1)
    {
        constexpr float kMass = 1200.0f;
        chassis.SetMass(kMass);
        const std::string folder = "data/cars/car_" + std::to_string(number) + "/";
        model.Load({.look = {.folder = folder, .skin = skin, .tyreSkin = number},
                    .tyreMesh = number,
                    .chassisMass = kMass,
                    .centerOfMass = {0, 0.42f, 0}},
                   chassis, parts, crashGroups);
        lights.Load(folder, model, crashGroups.Body());
        windows.Find(model, crashGroups.Body(), parts);
        for (CarModel::Wheel& wheel : model.wheels)
            wheel.tyre.Selected()->AttachTo(model.root);
    }

    void PutTo(const Vector3& place, float turn)
    {
        constexpr float kStandsHigher = 0.12f; // on its springs than as it is drawn
        MatrixRotationY(model.root.local, turn);
        model.root.local.SetTranslation(place + Vector3{0, model.centreOfMass.y + kStandsHigher, 0});
        lights.Update(0, 1);
        model.root.UpdateWorldMatrices();
    }

    RigidBody chassis;
    CarModel model;
    CrashGroups crashGroups;
    CarParts parts;
    CarLights lights;
    CarWindows windows;
};

class Cars : public testing::Test
{
protected:
    Cars() { AcquireTextureManager(); }
    ~Cars() override
    {
        ReleaseTextureManager();
        KCORE::File::UseKFS(nullptr);
    }
    const std::string archive_ = std::filesystem::absolute("../demo.kfs");
};

TEST_F(Cars, OfTheShowroom)
{
    for (int number = 1; number <= kCars; ++number)
    {
        FilmStrip strip(2, 960, 720);
        KCORE::File::UseKFS(archive_.c_str());
        {
            ShownCar car(number);
            car.PutTo({}, 0);
            strip.Take(car.model.root, {3.4f, 1.7f, 4.2f}, {0, 0.55f, 0.1f});
            strip.Take(car.model.root, {-3.6f, 1.9f, -4.2f}, {0, 0.55f, -0.1f});
            strip.Save("car_" + std::to_string(number));
        }
        GetTextureManager()->ReleaseGroup(TEXTURES_CARS);
    }
}
} // namespace
