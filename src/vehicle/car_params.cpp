#include "vehicle/car_params.h"

#include "career/car_database.h"
#include "core/property_db.h"
#include "core/units.h"
#include "vehicle/acceleration_model.h"

#include <algorithm>
#include <cmath>

namespace
{
float Between(const Vector2& pair, float share)
{
    return pair.x + (pair.y - pair.x) * share;
}

// Reads pairs from a table and interpolates them by the upgrades that affect them.
class PairReader
{
public:
    PairReader(PropertyDb* table, const UpgradeModifiers& modifiers) : table_(table), modifiers_(modifiers) {}

    float Value(const std::string& key, UpgradeModifier modifier) const
    {
        return Between(table_->GetVector2(key.c_str()), modifiers_[modifier]);
    }

    ParameterPair Double(const char* key, UpgradeModifier modifier) const
    {
        const Vector4 values = table_->GetVector4(key);
        return {Between({values.x, values.z}, modifiers_[modifier]),
                Between({values.y, values.w}, modifiers_[modifier])};
    }

private:
    PropertyDb* table_;
    const UpgradeModifiers& modifiers_;
};

template <typename T> struct PairRow
{
    const char* key;
    UpgradeModifier modifier;
    float T::*value;
};

template <typename T, size_t n> void ReadPairs(T& out, const PairReader& reader, const PairRow<T> (&rows)[n])
{
    for (const PairRow<T>& row : rows)
        out.*row.value = reader.Value(row.key, row.modifier);
}

template <typename T> struct FloatRow
{
    const char* key;
    float T::*value;
};

template <typename T, size_t n>
void ReadFloats(T& out, PropertyDb* table, const FloatRow<T> (&rows)[n], const std::string& prefix = "")
{
    for (const FloatRow<T>& row : rows)
        out.*row.value = table->GetFloat((prefix + row.key).c_str());
}

using B = BodyParams;
constexpr PairRow<B> kBodyPairs[] = {
    {"ArcadeBrakePower", MODIFIER_BRAKES, &B::arcadeBrakePower},
    {"BrakeBalance", MODIFIER_BRAKES, &B::brakeBalance},
    {"BrakeTorque", MODIFIER_BRAKES, &B::brakeTorque},
    {"HandBrakeTorque", MODIFIER_BRAKES, &B::handBrakeTorque},
    {"SuspensionBalance", MODIFIER_SUSPENSION_BALANCE, &B::suspensionBalance},
    {"SlideControlBalance", MODIFIER_HANDLING, &B::slideControlBalance},
    {"SlideControlFrontReduction", MODIFIER_HANDLING, &B::slideControlFrontReduction},
    {"SlideControlRearReduction", MODIFIER_HANDLING, &B::slideControlRearReduction},
    {"AntiSpinReduction", MODIFIER_HANDLING, &B::antiSpinReduction},
    {"AeroDrag", MODIFIER_AERODYNAMICS, &B::aeroDrag},
    {"DownforceConst", MODIFIER_AERODYNAMICS, &B::downforceConst},
};

using T = TransmissionParams;
constexpr PairRow<T> kTransmissionPairs[] = {
    {"EndRatio", MODIFIER_GEARBOX, &T::endRatio},
    {"ClutchEngageTime", MODIFIER_GEARBOX, &T::clutchEngageTime},
    {"ClutchReleaseTime", MODIFIER_GEARBOX, &T::clutchReleaseTime},
    {"ClutchTorque", MODIFIER_GEARBOX, &T::clutchTorque},
};
constexpr const char* kGearKeys[] = {"GearR", "Gear1", "Gear2", "Gear3", "Gear4", "Gear5", "Gear6"};

using S = AxleSuspension;
constexpr PairRow<S> kSuspensionPairs[] = {
    {"MinLength", MODIFIER_SUSPENSION, &S::minLength},
    {"MaxLength", MODIFIER_SUSPENSION, &S::maxLength},
    {"RestLength", MODIFIER_SUSPENSION, &S::restLength},
    {"DefaultCompression", MODIFIER_SUSPENSION, &S::defaultCompression},
    {"BumpDamp", MODIFIER_SUSPENSION, &S::bumpDamp},
    {"ReboundDamp", MODIFIER_SUSPENSION, &S::reboundDamp},
    {"BumperLength", MODIFIER_SUSPENSION, &S::bumperLength},
    {"BumperConst", MODIFIER_SUSPENSION, &S::bumperConst},
    {"BumperRestitution", MODIFIER_SUSPENSION, &S::bumperRestitution},
    {"RollbarStiffness", MODIFIER_ROLLBAR, &S::rollbarStiffness},
    {"CamberAngle", MODIFIER_SUSPENSION, &S::camberAngle},
    {"CamberChangeUp", MODIFIER_SUSPENSION, &S::camberChangeUp},
    {"CamberChangeDown", MODIFIER_SUSPENSION, &S::camberChangeDown},
    {"CamberChangeIn", MODIFIER_SUSPENSION, &S::camberChangeIn},
    {"CamberChangeOut", MODIFIER_SUSPENSION, &S::camberChangeOut},
};

using E = EngineParams;
constexpr PairRow<E> kEnginePairs[] = {
    {"PeakPowerRpm", MODIFIER_ENGINE_CURVE, &E::peakPowerRpm},
    {"PeakPower", MODIFIER_ENGINE_CURVE, &E::peakPower},
    {"PeakTorqueRpm", MODIFIER_ENGINE_CURVE, &E::peakTorqueRpm},
    {"RedLineRpm", MODIFIER_ENGINE_CURVE, &E::redLineRpm},
    {"ZeroPowerRpm", MODIFIER_ENGINE_CURVE, &E::zeroPowerRpm},
    {"IdleRpm", MODIFIER_ENGINE_CURVE, &E::idleRpm},
    {"PeakTorque", MODIFIER_ENGINE_TORQUE, &E::peakTorque},
    {"RpmLimit", MODIFIER_RPM_LIMIT, &E::rpmLimit},
    {"NitroStorage", MODIFIER_NITRO_SIZE, &E::nitroStorage},
    {"NitroAcceleration", MODIFIER_NITRO_POWER, &E::nitroAcceleration},
    {"TurboAcceleration", MODIFIER_ENGINE_TURBO, &E::turboAcceleration},
    {"InertiaEngine", MODIFIER_ENGINE_FLYWHEEL, &E::inertiaEngine},
    {"EngineFriction", MODIFIER_ENGINE_FLYWHEEL, &E::engineFriction},
};

using A = AxleTires;
constexpr FloatRow<A> kAxleTireFloats[] = {
    {"Radius", &A::radius},
    {"Width", &A::width},
    {"Mass", &A::mass},
    {"MomentOfInertia", &A::momentOfInertia},
    {"SuspensionLift", &A::suspensionLift},
};

using W = TireParams;
constexpr FloatRow<W> kTireFloats[] = {
    {"RollingResistance", &W::rollingResistance}, {"InducedDrag", &W::inducedDrag},
    {"PneumaticTrail", &W::pneumaticTrail},       {"PneumaticOffset", &W::pneumaticOffset},
    {"OptimalSlipRatio", &W::optimalSlipRatio},   {"OptimalSlipAngle", &W::optimalSlipAngle},
    {"OptimalSlipLoad", &W::optimalSlipLoad},     {"OptimalLoadFactor", &W::optimalLoadFactor},
};

BodyParams ReadBody(PropertyDb* table, const UpgradeModifiers& modifiers)
{
    BodyParams body;
    const PairReader pairs(table, modifiers);
    ReadPairs(body, pairs, kBodyPairs);
    body.arcadeSteerBalanceFactor = pairs.Double("ArcadeSteerBalanceFactor", MODIFIER_ARCADE);
    body.arcadeSteerBalanceRate = pairs.Double("ArcadeSteerBalanceRate", MODIFIER_ARCADE);
    body.aeroDragLoc = table->GetVector3("AeroDragLoc");
    body.tireTurnAngleIn = table->GetFloat("TireTurnAngleIn");
    body.tireTurnAngleOut = table->GetFloat("TireTurnAngleOut");
    body.frontTraction = table->GetBool("FrontTraction");
    body.rearTraction = table->GetBool("RearTraction");
    return body;
}

TransmissionParams ReadTransmission(PropertyDb* table, const UpgradeModifiers& modifiers)
{
    TransmissionParams transmission;
    const PairReader pairs(table, modifiers);
    ReadPairs(transmission, pairs, kTransmissionPairs);
    for (size_t i = 0; i < std::size(kGearKeys); ++i)
    {
        const ParameterPair gear = pairs.Double(kGearKeys[i], MODIFIER_GEARBOX);
        transmission.gears[i] = {gear.a, gear.b};
    }
    transmission.numGears = std::clamp(table->GetInt("NumGears"), 1, 6);
    return transmission;
}

AxleSuspension ReadSuspension(PropertyDb* table, const std::string& axle, const UpgradeModifiers& modifiers)
{
    AxleSuspension suspension;
    const PairReader pairs(table, modifiers);
    for (const PairRow<S>& row : kSuspensionPairs)
        suspension.*row.value = pairs.Value(axle + row.key, row.modifier);
    suspension.independent = table->GetBool((axle + "Independent").c_str());
    return suspension;
}

TireParams ReadTires(PropertyDb* table)
{
    TireParams tires;
    ReadFloats(tires.front, table, kAxleTireFloats, "Front");
    ReadFloats(tires.rear, table, kAxleTireFloats, "Rear");
    ReadFloats(tires, table, kTireFloats);
    tires.xFriction = table->GetVector2("XFriction");
    tires.zFriction = table->GetVector2("ZFriction");
    tires.meshId = table->GetInt("MeshId");
    tires.skinId = table->GetInt("SkinId");
    return tires;
}

EngineParams ReadEngine(PropertyDb* table, const UpgradeModifiers& modifiers)
{
    EngineParams engine;
    ReadPairs(engine, PairReader(table, modifiers), kEnginePairs);
    engine.peakPower *= 1000.0f;

    // The upgrade interpolates the power at peak torque, and the torque follows from it.
    const Vector2 rpm = table->GetVector2("PeakTorqueRpm"), torque = table->GetVector2("PeakTorque");
    const float power = Between({rpm.x * torque.x, rpm.y * torque.y}, modifiers[MODIFIER_ENGINE_CURVE]);
    BuildTorqueCurve(engine, power / engine.peakTorqueRpm);
    return engine;
}

template <size_t n> void ReadValues(PropertyDb* table, const char* child, std::array<float, n>& out)
{
    PropertyDb* values = table->GetTable(child);
    for (size_t i = 0; i < n; ++i)
        out[i] = values->GetFloat("Value", static_cast<int>(i));
}

DifferentialParams ReadDifferential(PropertyDb* table)
{
    DifferentialParams differential;
    differential.maxTorque = table->GetFloat("MaxTorque");
    differential.inertia = table->GetFloat("Inertia");
    ReadValues(table, "Throttle", differential.throttle);
    ReadValues(table, "Brake", differential.brake);
    ReadValues(table, "Speed", differential.speed);
    return differential;
}
} // namespace

CarParams::CarParams(int index, const UpgradeModifiers& modifiers)
{
    PropertyDb* car = PropertyDb::GetRoot()->GetTable(CarDatabase::TablePath(index));
    const PairReader pairs(car, modifiers);

    name = car->GetString("Name");
    dataPath = car->GetString("DataPath");
    massOffset = car->GetVector3("CenterOfMass");
    centerOfDownforce = car->GetVector3("CenterOfDownforce");
    driverLoc = car->GetVector3("DriverLoc");
    driverAnimId = car->GetInt("DriverAnimId");
    price = car->GetInt("Price");
    mass = pairs.Value("Mass", MODIFIER_WEIGHT);
    durability = pairs.Value("Durability", MODIFIER_DURABILITY);
    speedLimit = pairs.Value("SpeedLimit", MODIFIER_SPEED_LIMIT);
    subjectiveHandling = pairs.Value("SubjectiveHandling", MODIFIER_SUBJECTIVE_HANDLING);
    if (car->HasProperty("WindowBrightness"))
        windowBrightness = car->GetFloat("WindowBrightness");
    if (car->HasProperty("MassFudgeFactor"))
        massFudgeFactor = car->GetFloat("MassFudgeFactor");

    PropertyDb* bodyTable = car->GetTable("Body");
    PropertyDb* suspension = car->GetTable("Suspension");
    body = ReadBody(bodyTable, modifiers);
    transmission = ReadTransmission(car->GetTable("Gearbox"), modifiers);
    frontSuspension = ReadSuspension(suspension, "Front", modifiers);
    rearSuspension = ReadSuspension(suspension, "Rear", modifiers);
    tires = ReadTires(car->GetTable("Tires"));
    engine = ReadEngine(car->GetTable("Engine"), modifiers);
    frontDifferential = ReadDifferential(bodyTable->GetTable("FrontDifferential"));
    rearDifferential = ReadDifferential(bodyTable->GetTable("RearDifferential"));
}

float EngineParams::TorqueShare(float rpm) const
{
    constexpr float kLastRpm = 100.0f * (kCurveSamples - 3);
    const bool isOnCurve = rpm >= std::max(zeroPowerRpm, 0.0f) && rpm <= MaxRpm() && rpm < kLastRpm;
    if (!isOnCurve)
        return 0.0f;
    const int index = static_cast<int>(rpm * 0.01f);
    return CatmullRom(torqueCurve[std::max(index - 1, 0)], torqueCurve[index], torqueCurve[index + 1],
                      torqueCurve[index + 2], std::fmod(rpm, 100.0f) * 0.01f);
}

float CarParams::TopSpeedAt(float maxRpm, float topGearRatio, float wheelRadius, float speedLimit)
{
    // Wheel rpm times circumference, in km/h.
    constexpr float kKmhPerRpmMetre = 0.37699112f;
    return std::min(maxRpm / topGearRatio * wheelRadius * kKmhPerRpmMetre, speedLimit);
}

float CarParams::TopSpeed() const
{
    return TopSpeedAt(engine.MaxRpm(), transmission.TopGearRatio(), DrivenTires().radius, speedLimit);
}

int CarParams::AccelerationSteps() const
{
    return AccelerationModel(*this).Run(1500);
}

void BuildTorqueCurve(EngineParams& engine, float curvePeakTorque)
{
    struct Point
    {
        float rpm, power;
    };
    const float start = engine.zeroPowerRpm, peak = engine.peakPowerRpm;
    const float powerAtPeakTorque = curvePeakTorque * engine.peakTorqueRpm * kRpm;
    // The point where the first slope's line reaches three quarters of the power. The drop after the peak is
    // as wide as the rise before it, but never ends below the red line.
    const float slope = powerAtPeakTorque / (engine.peakTorqueRpm - start);
    const float rise = start + 0.75f * engine.peakPower / slope;
    const float fall = std::max(engine.redLineRpm, peak + 0.6f * (peak - rise));
    const Point points[] = {{start, 0.0f},
                            {engine.peakTorqueRpm, powerAtPeakTorque},
                            {peak, engine.peakPower},
                            {fall, 0.75f * engine.peakPower},
                            {2.0f * fall - peak, 0.0f}};

    const auto powerAt = [&points](float rpm)
    {
        if (rpm <= points[0].rpm || rpm >= points[4].rpm)
            return 0.0f;
        int k = 0;
        while (rpm >= points[k + 1].rpm)
            ++k;
        const float t = (rpm - points[k].rpm) / (points[k + 1].rpm - points[k].rpm);
        if (k == 0)
            return points[1].power * t;
        return CatmullRom(points[k - 1].power, points[k].power, points[k + 1].power,
                          points[std::min(k + 2, 4)].power, t);
    };
    for (int j = 0; j < EngineParams::kCurveSamples; ++j)
    {
        const float rpm = 100.0f * static_cast<float>(j);
        engine.torqueCurve[j] = j == 0 ? 0.0f : powerAt(rpm) / (rpm * kRpm) / curvePeakTorque;
    }
}
