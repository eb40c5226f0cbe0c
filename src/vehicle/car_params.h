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
    ParameterPair arcadeSteerBalanceFactor;
    ParameterPair arcadeSteerBalanceRate;
    float arcadeBrakePower = 0.0f;
    float suspensionBalance = 0.0f;
    float slideControlBalance = 0.0f;
    float slideControlFrontReduction = 0.0f;
    float slideControlRearReduction = 0.0f;
    float antiSpinReduction = 0.0f;
    float aeroDrag = 0.0f;
    Vector3 aeroDragLoc;
    float downforceConst = 0.0f;
    float tireTurnAngleIn = 0.0f; // degrees
    float tireTurnAngleOut = 0.0f;
    float brakeBalance = 0.0f;
    float brakeTorque = 0.0f;
    float handBrakeTorque = 0.0f;
    bool frontTraction = false;
    bool rearTraction = false;
};

struct TransmissionParams
{
    struct Gear
    {
        float ratio = 0.0f;
        float inertia = 0.0f;
    };

    std::array<Gear, 7> gears; // 0 is reverse
    int numGears = 0;
    float endRatio = 0.0f;
    float clutchEngageTime = 0.0f;
    float clutchReleaseTime = 0.0f;
    float clutchTorque = 0.0f;

    float TopGearRatio() const { return gears[numGears].ratio * endRatio; }
};

struct AxleSuspension
{
    bool independent = false;
    float minLength = 0.0f;
    float maxLength = 0.0f;
    float restLength = 0.0f;
    float defaultCompression = 0.0f;
    float bumpDamp = 0.0f;
    float reboundDamp = 0.0f;
    float bumperLength = 0.0f;
    float bumperConst = 0.0f;
    float bumperRestitution = 0.0f;
    float rollbarStiffness = 0.0f;
    float camberAngle = 0.0f;
    float camberChangeUp = 0.0f;
    float camberChangeDown = 0.0f;
    float camberChangeIn = 0.0f;
    float camberChangeOut = 0.0f;
};

struct AxleTires
{
    float radius = 0.0f;
    float width = 0.0f;
    float mass = 0.0f;
    float momentOfInertia = 0.0f;
    float suspensionLift = 0.0f;
};

struct TireParams
{
    AxleTires front, rear;
    float rollingResistance = 0.0f;
    float inducedDrag = 0.0f;
    float pneumaticTrail = 0.0f;
    float pneumaticOffset = 0.0f;
    float optimalSlipRatio = 0.0f;
    float optimalSlipAngle = 0.0f;
    float optimalSlipLoad = 0.0f;
    float optimalLoadFactor = 0.0f;
    Vector2 xFriction; // stock and upgraded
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
    float peakTorque = 0.0f; // scales the curve
    float redLineRpm = 0.0f;
    float rpmLimit = 0.0f; // above the red line
    float zeroPowerRpm = 0.0f;
    float idleRpm = 0.0f;
    float nitroStorage = 0.0f;
    float nitroAcceleration = 0.0f;
    float turboAcceleration = 0.0f;
    float inertiaEngine = 0.0f;
    float engineFriction = 0.0f;
    std::array<float, kCurveSamples> torqueCurve{}; // each 100 rpm, as a share of the peak

    float MaxRpm() const { return redLineRpm + rpmLimit; }
    // The curve at any revs, as a share of the peak.
    float TorqueShare(float rpm) const;
};

struct DifferentialParams
{
    float maxTorque = 0.0f;
    float inertia = 0.0f;
    std::array<float, 11> throttle{};
    std::array<float, 11> brake{};
    std::array<float, 21> speed{};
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
    Vector3 centerOfMass; // metres in the car's frame
    Vector3 centerOfDownforce;
    Vector3 driverLoc;
    int driverAnimId = 0;
    int price = 0;
    float mass = 0.0f;
    float speedLimit = 0.0f; // km/h
    float massFudgeFactor = 1.0f;
    float durability = 0.0f;
    float subjectiveHandling = 0.0f;
    float windowBrightness = 0.75f;

    BodyParams body;
    TransmissionParams transmission;
    AxleSuspension frontSuspension, rearSuspension;
    TireParams tires;
    EngineParams engine;
    DifferentialParams frontDifferential, rearDifferential;
};

// The curve through five power points that such an engine has, as shares of the peak torque.
void BuildTorqueCurve(EngineParams& engine, float curvePeakTorque);
