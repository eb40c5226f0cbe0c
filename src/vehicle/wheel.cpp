#include "vehicle/wheel.h"

#include "physics/physics_world.h"
#include "vehicle/car.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kTwoPi = 2.0f * std::numbers::pi_v<float>;
constexpr uint32_t kLooseWheel = 24, kMeetsLooseWheel = 28; // collision categories

Vector3 NormalizedOr(const Vector3& vector, const Vector3& fallback)
{
    return LengthSq(vector) >= 0.0001f ? Normalized(vector) : fallback;
}
} // namespace

Wheel::Wheel(Car& car, int index) : index(index), car_(car)
{
    name = "tire null obj";
    tire.isRear = !IsFront();
    body.shape = &shape_;
    body.userData = this;
    body.flags |= BodyFlags::MaySleep;
    body.category = kLooseWheel;
    body.collideMask = kMeetsLooseWheel;
    body.preStepCallback = ApplyGravity;
    body.movedCallback = OnBodyMoved;
}

Wheel::~Wheel()
{
    RemoveFromWorld();
}

void Wheel::Setup(const AxleTires& axle)
{
    constexpr float kHalfWidth = 0.1f;
    inertia = axle.momentOfInertia;
    radius = axle.radius;
    width = axle.width;
    mass = axle.mass;
    tire.Setup(radius);
    body.SetMass(mass);
    shape_.box = {{}, {kHalfWidth, radius, radius}};
    const float across = radius * radius / 3 + kHalfWidth * kHalfWidth / 3;
    shape_.SetInertia({0.625f * radius * radius, across, across});
}

void Wheel::Reset()
{
    DrivetrainNode::Reset();
    tire.Reset();
    brakeTorque = driveTorque = resistingTorque = spinAngle = 0.0f;
    contact = {};
    contact.contactNormal = groundNormal = {0, 1, 0};
    tireDynamics = nullptr;
}

WheelContact Wheel::GetContact() const
{
    WheelContact result = contact;
    result.spinRate = spinRate;
    result.radius = radius;
    return result;
}

// The tyre's contact point, and the directions along the ground.
struct Wheel::Footing
{
    Vector3 point;
    Vector3 forward, side;
    Vector3 velocity; // of the car at that point
    float camber;
};

Wheel::Footing Wheel::FindFooting() const
{
    const Matrix4& pose = car_.body.pose;
    const Vector3& normal = contact.contactNormal;
    const Vector3 axle = TransformDirection(local.Row(0), pose),
                  ahead = TransformDirection(local.Row(2), pose);

    Footing footing;
    footing.point = TransformPoint(Centre() - Vector3{0, radius, 0}, pose);
    footing.velocity = car_.body.VelocityAt(footing.point);
    footing.forward = NormalizedOr(Cross(axle, normal), ahead);
    footing.side = NormalizedOr(Cross(normal, ahead), TransformDirection(local.Row(1), pose));
    const float upright = std::min(std::fabs(Dot(footing.side, axle)), 1.0f);
    const float lean = std::sqrt(1.0f - upright * upright);
    footing.camber = Dot(axle, normal) > 0.0f ? -lean : lean;
    return footing;
}

void Wheel::UpdateTireForces(float stepSeconds)
{
    constexpr float kNoLoad = 0.01f; // N
    contact.contactSlipVelocity = contact.contactLateralVelocity = 0.0f;
    if (!contact.inContact || contact.load <= kNoLoad)
    {
        tire.Reset();
        SetTorques(0.0f, 0.0f);
        return;
    }

    const Footing footing = FindFooting();
    const float forwardSpeed = Dot(footing.velocity, footing.forward);
    const bool rollsFreely = !parent && brakeTorque <= 0.01f;
    if (rollsFreely)
        spinRate = forwardSpeed / radius;
    contact.contactLateralVelocity = Dot(footing.velocity, footing.side);
    contact.contactSlipVelocity = radius * spinRate - forwardSpeed;
    tire.Update({.load = contact.load,
                 .forwardSpeed = forwardSpeed,
                 .sideSpeed = contact.contactLateralVelocity,
                 .slipSpeed = contact.contactSlipVelocity,
                 .camber = footing.camber},
                *tireDynamics, stepSeconds);

    car_.AddForceAt(footing.side * tire.lateralForce + footing.forward * tire.longitudinalForce,
                    footing.point);
    const float boost = BoostGrip(footing, stepSeconds);
    SetTorques(tire.longitudinalForce + boost, contact.load * tireDynamics->rollingResistance);
}

// Extra grip, applied at the height of the centre of mass. Returns its part along the wheel.
float Wheel::BoostGrip(const Footing& footing, float stepSeconds)
{
    const float sideForce = contact.load * tire.lateralGripUse;
    const float forward = contact.load * tire.longitudinalGripUse * tireDynamics->frictionBoost;
    float side = sideForce * tireDynamics->frictionBoost;
    // It must not push a car that barely slides over to the other side.
    const float most = std::fabs(contact.load * contact.contactLateralVelocity / stepSeconds);
    if (sideForce + side > most)
        side = std::max(most - sideForce, 0.0f);
    car_.AddForceAt(footing.side * side + footing.forward * forward,
                    TransformPoint({0, 0, Centre().z}, car_.body.pose));
    return forward;
}

void Wheel::SetTorques(float gripForce, float rollingForce)
{
    constexpr float kSpinDrag = 0.00981f;
    const float sign = spinRate >= 0.0f ? 1.0f : -1.0f;
    const float drag = sign * tire.inducedDrag + mass * spinRate * kSpinDrag;
    driveTorque = -gripForce * radius;
    resistingTorque = -drag * radius - sign * (rollingForce * radius + brakeTorque);
}

void Wheel::Integrate(float stepSeconds)
{
    if (parent)
    {
        const float before = spinRate;
        spinRate += stepSeconds * spinAcceleration;
        if (before * spinRate < 0.0f)
            spinRate = 0.0f;
    }
    else
        IntegrateFreely(stepSeconds);
    spinAngle = std::fmod(spinAngle + stepSeconds * spinRate, kTwoPi);
    if (spinAngle < 0.0f)
        spinAngle += kTwoPi;
}

void Wheel::IntegrateFreely(float stepSeconds)
{
    constexpr float kStopped = 0.0001f; // rad/s
    const float before = spinRate;
    const float driven = before + stepSeconds * driveTorque / inertia;
    const float braking = std::fabs(resistingTorque) * stepSeconds / inertia;
    spinRate = std::copysign(std::max(std::fabs(driven) - braking, 0.0f), driven);
    // Brakes stop the wheel before it can reverse.
    if ((before >= 0.0f && spinRate < 0.0f) || (before <= 0.0f && spinRate > 0.0f))
    {
        spinRate = std::copysign(kStopped, spinRate);
        tire.slipRatio = 0.0f;
    }
}

void Wheel::SetTireModel(SceneNode* model)
{
    tireModel = model;
    if (!model)
        return;
    model->AttachTo(*this);
    model->local = model->world = Matrix4{};
}

void Wheel::UpdateTireModelRotation()
{
    constexpr float kBentAngle = 0.0872664675f; // rad: 5 degrees
    if (detached || !tireModel)
        return;
    Matrix4 lean, roll, turned;
    MatrixRotationAxis(lean, {0, 0, 1}, (1.0f - alignment) * kBentAngle);
    MatrixRotationEuler(roll, spinAngle, 0.0f, 0.0f);
    MatrixMultiplyAffine(turned, lean, roll);
    turned.SetTranslation(tireModel->local.Translation());
    tireModel->local = turned;
}

void Wheel::Detach()
{
    if (detached)
        return;
    detached = true;
    Matrix4 place;
    MatrixMultiplyAffine(place, local, car_.body.pose);
    if (tireModel)
    {
        place = tireModel->world;
        tireModel->Detach();
        tireModel->hidden = false;
        tireModel->groundLight = &groundLight_;
    }
    body.ClearAccumulators();
    body.SetPose(place);
    body.linearVelocity = car_.body.VelocityAt(place.Translation());
    body.angularVelocity = car_.body.angularVelocity + place.Row(0) * spinRate;
    AddToWorld();
}

void Wheel::Attach()
{
    if (!detached)
        return;
    RemoveFromWorld();
    detached = false;
    if (!tireModel)
        return;
    tireModel->AttachTo(*this);
    tireModel->groundLight = &car_.model.lightSample;
    tireModel->local = Matrix4{};
}

void Wheel::AddToWorld()
{
    if (!detached || world_ || !car_.inWorld)
        return;
    world_ = car_.world;
    world_->AddBody(body);
    world_->EnableBody(body);
}

void Wheel::RemoveFromWorld()
{
    if (world_)
        world_->RemoveBody(body);
    world_ = nullptr;
}

void Wheel::ApplyGravity(float, void* wheel)
{
    RigidBody& body = static_cast<Wheel*>(wheel)->body;
    body.force.y -= kGravity * body.mass;
}

void Wheel::OnBodyMoved(float, void* wheel)
{
    auto& self = *static_cast<Wheel*>(wheel);
    self.groundLight_.isDirty = true;
    self.groundLight_.position = self.body.Position();
    if (!self.tireModel)
        return;
    self.tireModel->local = self.tireModel->world = self.body.pose;
    self.tireModel->MarkMoved();
}
