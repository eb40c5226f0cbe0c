#pragma once

#include "career/upgrade_modifiers.h"
#include "core/maths.h"

#include <array>
#include <string>

// A value that grows with another: A for one part of the rule, B for the other.
struct ParameterPair
{
    float a = 0.0f, b = 0.0f;
};

struct BodyParams
{
    ParameterPair arcadeSteerBalanceFactor;  // from this speed on, m/s; how much more for each m/s
    ParameterPair arcadeSteerBalanceRate;    // how wide its curve is; how much wider at speed
    float arcadeBrakePower = 0.0f;           // in g, on top of the tyres' grip
    float suspensionBalance = 0.0f;          // 0 to 1: how alike both tyres of an axle carry
    float slideControlBalance = 0.0f;        // 0 to 1: the part of the help that needs no gas or brake
    float slideControlFrontReduction = 0.0f; // 0 to 1: what full gas takes of the help in front
    float slideControlRearReduction = 0.0f;  // 0 to 1: and behind
    float antiSpinReduction = 0.0f;          // 0 to 1: what full gas takes of the help against spins
    float aeroDrag = 0.0f;                   // drag coefficient
    Vector3 aeroDragLoc;                     // where it pulls, m in the car's frame
    float downforceConst = 0.0f;             // for the garage; on the road all cars have the same
    float tireTurnAngleIn = 0.0f;            // degrees
    float tireTurnAngleOut = 0.0f;           // degrees
    float brakeBalance = 0.0f;               // 0 to 1: the front's share
    float brakeTorque = 0.0f;                // N m, of all wheels
    float handBrakeTorque = 0.0f;            // N m
    bool frontTraction = false;
    bool rearTraction = false;
};

struct TransmissionParams
{
    struct Gear
    {
        float ratio = 0.0f;   // turns of the engine for one of the shaft; below 0 in reverse
        float inertia = 0.0f; // kg m²
    };

    std::array<Gear, 7> gears; // 0 is reverse
    int numGears = 0;
    float endRatio = 0.0f;          // of the axle
    float clutchEngageTime = 0.0f;  // s
    float clutchReleaseTime = 0.0f; // s
    float clutchTorque = 0.0f;      // N m that it can hold

    float TopGearRatio() const { return gears[numGears].ratio * endRatio; }
};

struct AxleSuspension
{
    bool independent = false;
    float minLength = 0.0f; // m, as all lengths here
    float maxLength = 0.0f;
    float restLength = 0.0f;
    float defaultCompression = 0.0f; // m, under the car's weight
    float bumpDamp = 0.0f;           // of the damping at which it stops swinging
    float reboundDamp = 0.0f;        // the same, on the way out
    float bumperLength = 0.0f;       // m before the end, from which the bump stop pushes
    float bumperConst = 0.0f;        // N/m
    float bumperRestitution = 0.0f;  // 0 to 1
    float rollbarStiffness = 0.0f;   // of the spring's rate
    float camberAngle = 0.0f;        // degrees, at rest
    float camberChangeUp = 0.0f;     // degrees for each m of travel
    float camberChangeDown = 0.0f;   // the same
    float camberChangeIn = 0.0f;     // for each radian of steering, of the inner wheel
    float camberChangeOut = 0.0f;    // of the outer one
};

struct AxleTires
{
    float radius = 0.0f;          // m
    float width = 0.0f;           // m
    float mass = 0.0f;            // kg, of one wheel
    float momentOfInertia = 0.0f; // kg m²
    float suspensionLift = 0.0f;  // m
};

struct TireParams
{
    AxleTires front, rear;
    float rollingResistance = 0.0f; // times the ground's own value, as the next three
    float inducedDrag = 0.0f;
    float pneumaticTrail = 0.0f;
    float pneumaticOffset = 0.0f;
    float optimalSlipRatio = 0.0f;  // where the grip is greatest: 0.11 is 11 % faster than the road
    float optimalSlipAngle = 0.0f;  // degrees
    float optimalSlipLoad = 0.0f;   // load factor at which these hold
    float optimalLoadFactor = 0.0f; // where load gives the most grip
    Vector2 xFriction;              // stock and upgraded
    Vector2 zFriction;
    int meshId = 0;
    int skinId = 0;
};

struct EngineParams
{
    static constexpr int kCurveSamples = 128;

    float peakPowerRpm = 0.0f;
    float peakPower = 0.0f; // watts
    float peakTorqueRpm = 0.0f;
    float peakTorque = 0.0f; // N m; scales the curve
    float redLineRpm = 0.0f;
    float rpmLimit = 0.0f;     // above the red line
    float zeroPowerRpm = 0.0f; // below it the engine stalls
    float idleRpm = 0.0f;
    float nitroStorage = 0.0f;                      // s
    float nitroAcceleration = 0.0f;                 // in g
    float turboAcceleration = 0.0f;                 // in g, on top of the wheels' drive
    float inertiaEngine = 0.0f;                     // kg m²
    float engineFriction = 0.0f;                    // N m for each rpm, without gas
    std::array<float, kCurveSamples> torqueCurve{}; // each 100 rpm, as a share of the peak

    float MaxRpm() const { return redLineRpm + rpmLimit; }
    // The curve at any revs, as a share of the peak.
    float TorqueShare(float rpm) const;
};

struct DifferentialParams
{
    float maxTorque = 0.0f;           // N m between the wheels that it holds
    float inertia = 0.0f;             // kg m²
    std::array<float, 11> throttle{}; // share of it at 0, 10 … 100 % of gas
    std::array<float, 11> brake{};    // of the brake
    std::array<float, 21> speed{};    // for each 10 km/h
};

// One car of the database as it drives with some state of its upgrades: almost
// every value is given for the stock car and for the best one, and lies between.
class CarParams
{
public:
    CarParams() = default;
    // The index is the car's place in the database.
    CarParams(int index, const UpgradeModifiers& modifiers);

    const AxleTires& DrivenTires() const { return body.frontTraction ? tires.front : tires.rear; }
    const DifferentialParams& DrivenDifferential() const
    {
        return body.frontTraction ? frontDifferential : rearDifferential;
    }
    float TopSpeed() const; // km/h
    static float TopSpeedAt(float maxRpm, float topGearRatio, float wheelRadius, float speedLimit);
    // Steps of 10 ms until 148 km/h from standing, at most 1499.
    int AccelerationSteps() const;

    std::string name;
    std::string dataPath;
    Vector3 centerOfMass;      // metres in the car's frame
    Vector3 centerOfDownforce; // m, as the driver's seat
    Vector3 driverLoc;
    int driverAnimId = 0;
    int price = 0;
    float mass = 0.0f;               // kg
    float speedLimit = 0.0f;         // km/h
    float massFudgeFactor = 1.0f;    // how heavy other things feel it
    float durability = 0.0f;         // 0 to 1: what blows cannot do
    float subjectiveHandling = 0.0f; // 0 to 1, for the garage's bar
    float windowBrightness = 0.75f;  // 0 to 1

    BodyParams body;
    TransmissionParams transmission;
    AxleSuspension frontSuspension, rearSuspension;
    TireParams tires;
    EngineParams engine;
    DifferentialParams frontDifferential, rearDifferential;
};

// The curve through five power points that such an engine has, as shares of the peak torque.
void BuildTorqueCurve(EngineParams& engine, float curvePeakTorque);
