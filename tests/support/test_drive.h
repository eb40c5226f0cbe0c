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

// The cars of the game, by their places in the database.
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

    // Squares around the origin.
    explicit TestGround(int side = 15, float squareSize = 128.0f, const Height& height = nullptr);
    explicit TestGround(Bytes collisionMesh);

    // What all of it is: Road, Dirt, Grass, Mud.
    void SetSurface(const std::string& tireDynamics);

    PhysicsWorld world;
    Track track;
};

// A car with someone who presses its keys.
class TestDriver
{
public:
    enum Look
    {
        BOX,   // the physics need no more
        FILES, // from the mounted data set
    };
    // Drivers count from 1, and paint their cars differently.
    TestDriver(TestGround& ground, TestCar car, bool upgraded = false, Look look = BOX, int number = 1)
        : TestDriver(ground.track, car, upgraded, look, number)
    {
    }
    // On any track that has its physics.
    TestDriver(Track& track, TestCar car, bool upgraded = false, Look look = BOX, int number = 1);
    ~TestDriver();

    // In the order of a race's step, a picture each.
    void Step();
    void Run(float seconds);
    // What comes before and after the world's step, for several drivers on the same ground.
    void BeginStep();
    void EndStep();

    float Speed() const { return Length(car->body.linearVelocity); }
    float SpeedAhead() const { return Dot(car->body.linearVelocity, car->body.pose.Row(2)); }
    // Between nose and movement, in degrees; above 0 while the tail hangs out to the left.
    float SlideAngle() const;
    float Tilt() const; // from upright, in degrees
    // As much gas as this speed needs, in m/s.
    void HoldSpeed(float speed);

    struct Keys
    {
        bool gas = false, brake = false, left = false, right = false, handbrake = false;
        // Of a pad: where they move, they count instead of keys.
        float trigger = 0.0f; // less than all the gas
        float stick = 0.0f;   // -1 left to 1 right
        int shift = 0;        // a gear up, 1, or down, -1: pressed in this step
    };
    Keys keys;
    bool isInReverse = false; // the gas drives it back
    Player player;
    std::unique_ptr<Car> car;

private:
    class Device;

    void UseControls();

    PhysicsWorld& world_;
    int32_t clock_ = 0;
    std::unique_ptr<Device> device_;
    std::shared_ptr<PlayerSettingsTables> settings_; // all drivers have the same
};
