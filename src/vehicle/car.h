#pragma once

#include "app/car_state.h"
#include "audio/car_sounds.h"
#include "physics/rigid_body.h"
#include "vehicle/car_damage.h"
#include "vehicle/car_emitters.h"
#include "vehicle/car_lights.h"
#include "vehicle/car_model.h"
#include "vehicle/car_params.h"
#include "vehicle/car_visuals.h"
#include "vehicle/car_windows.h"
#include "vehicle/drivetrain.h"
#include "vehicle/ragdoll.h"
#include "vehicle/reset_detection.h"
#include "vehicle/steering_feel.h"
#include "vehicle/suspension.h"
#include "vehicle/wheel.h"

#include <array>
#include <cstdint>
#include <vector>

class Controller;
class LoadingProgress;
class PhysicsWorld;
class Player;
class Track;

// The vehicle of one player: one body on four wheels, its engine, its shape and its damage.
// Wheels count front left, front right, rear right, rear left. In the car's frame x is to the
// right, y up and z ahead; its origin is the centre of mass.
class Car
{
public:
    Car(Player& player, const CarParams& params);
    ~Car();
    Car(const Car&) = delete;
    Car& operator=(const Car&) = delete;

    // Whose chassis that is; null for everything else.
    static const Car* Of(const RigidBody* body);

    // Its shapes and its driver, from their files. The loading screen may be missing.
    void Load(LoadingProgress* progress);
    void ApplyRestGeometry(); // once its shape is known; Load does it
    void AttachToTrack(Track& track);
    void LoadSounds(CarSounds::Set set); // after the collision sounds, before the bank
    // Puts it into the track's physics and its scene, or takes it out; harmless when it is so already.
    void SetPhysicsActive(bool active);
    // Onto the ground below that place, with this speed ahead in m/s. It stands still on its
    // springs at once, and is let go by the driver.
    void Reset(const Vector3& position, const Matrix4& orientation, float speed = 0.0f);

    // For a new run of the race.
    void ClearRaceState();

    // What the driver does. The other controls are plain values below.
    void SetBrake(float value) { brake = brakeHeld ? 1.0f : value; }

    // The stages of a frame and of its steps, in this order; each for all cars before the next.
    void BeginFrame(int32_t raceClock, int frameMs);
    void PreStep();            // weight, drag, springs, brakes, engine, tyres
    void ApplyChassisForces(); // the driving helps, then the engine's torque
    // ... the world steps
    void IntegrateStep(); // wheels on the ground, gears
    void UpdateMotion();
    void AdvanceStepTime();
    void EmitStepEffects() { emitters.EmitStepEffects(); } // smoke, exhaust, marks, spray
    void UpdateParts();                                    // panels, and whether it can go on
    // ... after the steps
    void EndFrame(); // model, damage, seated driver
    void EmitContactEffects() { emitters.EmitContactEffects(); }
    void UpdateForceFeedback(Controller& controller, int frameMs)
    {
        steeringFeel.Update(*this, controller, frameMs);
    }

    // Once a picture, for all cars in the race. The first counts those around the listener.
    void UpdateSounds(float nearbyCars, int frameMs);

    // For a recording, which has set the body's pose.
    void ProbeWheelGround();

    // For cameras, displays and sounds.
    CarState GetState() const;
    Vector3 GetWheelDirection(int wheel) const; // ahead, in the world
    const TireDynamics& TireDynamicsOn(int surface) const;
    void AddForceAt(const Vector3& force, const Vector3& worldPoint);
    void SetVisibilityMode(CarVisibility mode);
    Vector3 DriverPointAcceleration() const { return driverPointAcceleration_; } // m/s², smoothed

    Player& player;
    const CarParams params;
    Track* track = nullptr;
    PhysicsWorld* world = nullptr; // the track's
    bool inWorld = false;

    // Controls, from 0 to 1; steering from -1 (left) to 1, nitro at will.
    float throttle = 0.0f, brake = 0.0f, handbrake = 0.0f, steering = 0.0f, nitro = 0.0f;
    bool brakeHeld = false;    // the brake is down whatever SetBrake is told
    float catchUpBonus = 0.0f; // in g: the race's help for those behind

    RigidBody body;
    BodyShape shape;
    std::array<Wheel, 4> wheels;
    Drivetrain drivetrain;
    Suspension suspension;

    CarModel model;
    CarParts parts;
    CrashGroups crashGroups;
    CarLights lights;
    CarWindows windows;
    CarDamage damage;
    Ragdoll driver;
    ContactArray ragdollContacts; // of a thrown driver with the ground, for his own player
    Vector3 driverOffset;         // his seat, in the car's frame
    Vector3 driverPoint;          // his head
    CarVisuals visuals;
    CarEmitters emitters;
    CarSounds sounds;

    // Of the body since BeginFrame, up to the room that there is.
    ContactArray bodyContacts;
    int32_t lastContactTime = 0;       // race clock
    std::array<int, 10> touchCounts{}; // objects that it knocked loose, by their bonusType

    int32_t raceClock = 0;     // ms; goes on with each step
    float frameSeconds = 0.0f; // of the picture
    float stepSeconds = 0.01f;
    Vector3 stepAcceleration; // m/s²
    int resets = 0;           // it was put somewhere: springs and cameras start anew
    int bumpRequest = 0;      // a jolt for the driver's hands, up to 255

    CarVisibility visibility = CAR_SHOWN;
    bool hidesAnother = false; // from the only camera, which follows that one
    ResetDetection resetDetection;
    SteeringFeel steeringFeel;

private:
    void LoadDriver();
    HeardCar GetHeard();
    bool Scrapes(const CollisionContact& contact) const;
    void BurnNitro();
    void ApplyForces();
    void ApplyGravity();
    void ApplyAir();
    float IdleBrake() const; // share of the pedal
    void UpdateBrakeTorques();
    void Settle();
    Vector3 DriverPointVelocity() const;
    static void OnAfterMeshContacts(float stepLength, void* car);
    static void CountTouchedObject(RigidBody* touched, void* car);

    std::vector<TireDynamics> tireDynamics_;
    Vector3 stepStartVelocity_;
    Vector3 driverPointVelocity_;     // that the car's turning gives his head
    Vector3 driverPointAcceleration_; // smoothed
};
