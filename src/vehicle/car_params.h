#pragma once

#include "career/upgrade_modifiers.h"
#include "core/maths.h"

#include <array>
#include <string>

// The two parameters of a formula; each use says what they mean.
struct ParameterPair
{
    float a = 0.0f, b = 0.0f;
};

struct BodyParams
{
    ParameterPair arcadeSteerBalanceFactor;  // a: m/s where steering help starts; b: its growth per m/s
    ParameterPair arcadeSteerBalanceRate;    // a: width of the assisted curve; b: its growth with speed
    float arcadeBrakePower = 0.0f;           // g, in addition to tyre grip
    float suspensionBalance = 0.0f;          // 0 to 1: how evenly an axle's tyres share the load
    float slideControlBalance = 0.0f;        // 0 to 1: how much of it works without throttle or brake
    float slideControlFrontReduction = 0.0f; // 0 to 1: how much full throttle reduces slide control in front
    float slideControlRearReduction = 0.0f;  // 0 to 1: the same at the rear
    float antiSpinReduction = 0.0f;          // 0 to 1: how much full throttle reduces spin control
    float aeroDrag = 0.0f;                   // drag coefficient
    Vector3 aeroDragLoc;                     // point of attack, m in the car's frame
    float downforceConst = 0.0f;             // only shown in the garage; on the track, all cars use the same
    float tireTurnAngleIn = 0.0f;            // degrees
    float tireTurnAngleOut = 0.0f;           // degrees
    float brakeBalance = 0.0f;               // 0 to 1: the front's share
    float brakeTorque = 0.0f;                // N m, all wheels together
    float handBrakeTorque = 0.0f;            // N m
    bool frontTraction = false;
    bool rearTraction = false;
};

struct TransmissionParams
{
    struct Gear
    {
        float ratio = 0.0f;   // engine revolutions per output revolution; negative in reverse
        float inertia = 0.0f; // kg m²
    };

    std::array<Gear, 7> gears; // 0 is reverse
    int numGears = 0;
    float endRatio = 0.0f;          // final drive
    float clutchEngageTime = 0.0f;  // s
    float clutchReleaseTime = 0.0f; // s
    float clutchTorque = 0.0f;      // N m that it can transmit

    float TopGearRatio() const { return gears[numGears].ratio * endRatio; }
};

struct AxleSuspension
{
    bool independent = false;
    float minLength = 0.0f; // m, like all lengths here
    float maxLength = 0.0f;
    float restLength = 0.0f;
    float defaultCompression = 0.0f; // m, under the car's own weight
    float bumpDamp = 0.0f;           // fraction of critical damping
    float reboundDamp = 0.0f;        // the same for extension
    float bumperLength = 0.0f;       // m before the end of travel where the bump stop starts
    float bumperConst = 0.0f;        // N/m
    float bumperRestitution = 0.0f;  // 0 to 1
    float rollbarStiffness = 0.0f;   // fraction of the spring rate
    float camberAngle = 0.0f;        // degrees, at rest
    float camberChangeUp = 0.0f;     // degrees per m of travel
    float camberChangeDown = 0.0f;   // the same
    float camberChangeIn = 0.0f;     // per radian of steering, outer wheel
    float camberChangeOut = 0.0f;    // inner wheel
};

struct AxleTires
{
    float radius = 0.0f;          // m
    float width = 0.0f;           // m
    float mass = 0.0f;            // kg, per wheel
    float momentOfInertia = 0.0f; // kg m²
    float suspensionLift = 0.0f;  // m
};

struct TireParams
{
    AxleTires front, rear;
    float rollingResistance = 0.0f; // multiplies the ground's own value, like the next three
    float inducedDrag = 0.0f;
    float pneumaticTrail = 0.0f;
    float pneumaticOffset = 0.0f;
    float optimalSlipRatio = 0.0f;  // slip with the most grip: 0.11 is 11 % faster than the road
    float optimalSlipAngle = 0.0f;  // degrees
    float optimalSlipLoad = 0.0f;   // load factor for these two
    float optimalLoadFactor = 0.0f; // load with the most grip
    Vector2 xFriction;              // stock and fully upgraded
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
    float zeroPowerRpm = 0.0f; // the engine stalls below it
    float idleRpm = 0.0f;
    float nitroStorage = 0.0f;                      // s
    float nitroAcceleration = 0.0f;                 // in g
    float turboAcceleration = 0.0f;                 // g, in addition to the wheels' drive
    float inertiaEngine = 0.0f;                     // kg m²
    float engineFriction = 0.0f;                    // N m per rpm, off the throttle
    std::array<float, kCurveSamples> torqueCurve{}; // one sample per 100 rpm, as a fraction of the peak

    float MaxRpm() const { return redLineRpm + rpmLimit; }
    // The curve at any rpm, as a fraction of the peak.
    float TorqueShare(float rpm) const;
};

struct DifferentialParams
{
    float maxTorque = 0.0f;           // N m between its wheels
    float inertia = 0.0f;             // kg m²
    std::array<float, 11> throttle{}; // lock at 0, 10 … 100 % throttle
    std::array<float, 11> brake{};    // the same for the brake
    std::array<float, 21> speed{};    // the same for every 10 km/h
};

// A car from the database with a given state of upgrades. Most values are interpolated between the stock
// car's and the fully upgraded one's.
class CarParams
{
public:
    CarParams() = default;
    // `index` is the car's place in the database.
    CarParams(int index, const UpgradeModifiers& modifiers);

    const AxleTires& DrivenTires() const { return body.frontTraction ? tires.front : tires.rear; }
    const DifferentialParams& DrivenDifferential() const
    {
        return body.frontTraction ? frontDifferential : rearDifferential;
    }
    float TopSpeed() const; // km/h
    static float TopSpeedAt(float maxRpm, float topGearRatio, float wheelRadius, float speedLimit);
    // The number of 10 ms steps from standstill to 148 km/h, at most 1499.
    int AccelerationSteps() const;

    std::string name;
    std::string dataPath;
    Vector3 massOffset;        // m, in the car's frame
    Vector3 centerOfDownforce; // no effect
    Vector3 driverLoc;         // m, in the car's frame
    int driverAnimId = 0;
    int price = 0;
    float mass = 0.0f;               // kg
    float speedLimit = 0.0f;         // km/h
    float massFudgeFactor = 1.0f;    // multiplies the mass that other objects feel
    float durability = 0.0f;         // 0 to 1: resistance to damage
    float subjectiveHandling = 0.0f; // 0 to 1, for the garage's bar
    float windowBrightness = 0.75f;  // 0 to 1

    BodyParams body;
    TransmissionParams transmission;
    AxleSuspension frontSuspension, rearSuspension;
    TireParams tires;
    EngineParams engine;
    DifferentialParams frontDifferential, rearDifferential;
};

// Builds the curve from five power points typical of such an engine, as fractions of the peak torque.
void BuildTorqueCurve(EngineParams& engine, float curvePeakTorque);
