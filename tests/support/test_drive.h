#pragma once

#include "physics/physics_world.h"
#include "support/database.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "vehicle/player_settings.h"
#include "world/track.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// The game's cars, in the order of the database.
enum TestCar
{
    PEBBLE,
    MARLIN,
    COMET,
    CANNON,
    MABEL,
    CASSEROLE,
    HICCUP,
    TURNIP,
    WHOOPS,
    MUDPIE,
    BAGUETTE,
    TWO_SCOOPS,
    TEST_CARS,
};

// Ground without a stage, with the game's own surfaces.
class TestGround
{
public:
    using Height = std::function<float(float x, float z)>;

    // Squares centred on the origin.
    explicit TestGround(int side = 15, float squareSize = 128.0f, const Height& height = nullptr);
    explicit TestGround(Bytes collisionMesh);

    // Makes everything Road, Dirt, Grass or Mud.
    void SetSurface(const std::string& tireDynamics);

    PhysicsWorld world;
    Track track;
};

// A car, and somebody who presses its keys.
class TestDriver
{
public:
    enum Look
    {
        BOX,   // enough for the physics
        FILES, // from the mounted data set
    };
    // Drivers count from 1, and each has a different paint.
    TestDriver(TestGround& ground, TestCar car, bool upgraded = false, Look look = BOX, int number = 1)
        : TestDriver(ground.track, car, upgraded, look, number)
    {
    }
    // On any track whose physics is set up.
    TestDriver(Track& track, TestCar car, bool upgraded = false, Look look = BOX, int number = 1);
    ~TestDriver();

    // One physics step and one frame, in the same order as in a race.
    void Step();
    void Run(float seconds);
    // Everything before and after the world's step, for several drivers on the same ground.
    void BeginStep();
    void EndStep();

    float Speed() const { return Length(car->body.linearVelocity); }
    float SpeedAhead() const { return Dot(car->body.linearVelocity, car->body.pose.Row(2)); }
    // Between heading and velocity, in degrees; positive while the tail hangs out to the left.
    float SlideAngle() const;
    float Tilt() const; // from upright, in degrees
    // Sets the throttle for this speed, in m/s.
    void HoldSpeed(float speed);

    struct Keys
    {
        bool gas = false, brake = false, left = false, right = false, handbrake = false;
        // For a gamepad: once moved, they override the keys.
        float trigger = 0.0f; // partial throttle
        float stick = 0.0f;   // -1 left to 1 right
        int shift = 0;        // 1 shifts up, -1 down: pressed in this step
    };
    Keys keys;
    bool isInReverse = false; // the throttle key reverses
    Player player;
    std::unique_ptr<Car> car;

private:
    class Device;

    void UseControls();

    PhysicsWorld& world_;
    int32_t clock_ = 0;
    std::unique_ptr<Device> device_;
    std::shared_ptr<PlayerSettingsTables> settings_; // shared by all drivers
};
