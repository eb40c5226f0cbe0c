#include "vehicle/lid_part.h"

#include "core/units.h"
#include "script/script_state.h"

#include <cmath>

namespace
{
// The latch's spring acts on the lid's first few centimetres.
constexpr float kLatchStiffness = 250.0f, kLatchDamping = 3.5f, kLatchAngle = 0.1f;
constexpr float kMaxAngle = 0.5f; // rad, as simulated; the panel says how wide it looks
constexpr float kFullyOpen = 0.99f;
} // namespace

LidPart::LidPart(const PartMount& mount, MeshNode& meshNode, bool isHood, ScriptState& panels)
    : CarPart(mount, meshNode), isHood_(isHood)
{
    const ScriptStackGuard guard(panels);
    const ScriptValueRef panel = panels.GetGlobal(Name().c_str());
    ReadPanel(panel);
    openAngle_ = panel.GetFieldFloat("MaxAngle") * kDegree;
    const float tilt = panel.GetFieldFloat("OrientationAngle") * kDegree;
    SetOpenAxis(TransformDirection({0, std::cos(tilt), std::sin(tilt)}, node->local));

    // Hinged at the edge nearest the cabin.
    const Bounds& bounds = node->bounds;
    SetPivot(restPose.Translation() + Vector3{0, 0, isHood ? bounds.minimum.z : bounds.maximum.z});
}

void LidPart::SetOpenAxis(const Vector3& normal)
{
    openNormal_ = normal;
    airTangent_ = Cross({isHood_ ? -1.0f : 1.0f, 0, 0}, normal);
}

void LidPart::SetPivot(const Vector3& point)
{
    pivot = point;
    lever_ = TransformDirectionInverse(restPose.Translation() - point, restPose);
}

Vector3 LidPart::RestPointVelocity() const
{
    return mount_.chassis.VelocityAt(TransformPoint(restPose.Translation(), mount_.chassis.pose));
}

void LidPart::Unlock()
{
    restPointVelocity_ = RestPointVelocity();
    state = PART_LOOSE;
}

void LidPart::Step(float stepLength)
{
    if (state != PART_LOOSE)
    {
        fullyOpenTime_ = 0.0f;
        return;
    }
    Turn(Acceleration(stepLength), stepLength);
    fullyOpenTime_ = angle_ / kMaxAngle > kFullyOpen ? fullyOpenTime_ + stepLength : 0.0f;
    Place();
}

// What opens the lid: the latch's spring, the car moving away underneath, its weight, and the wind, which
// lifts a bonnet and presses down a boot lid.
float LidPart::Acceleration(float stepLength)
{
    const Matrix4& pose = mount_.chassis.pose;
    const Vector3 normal = TransformDirection(openNormal_, pose);
    const float wind = Dot(TransformDirection(airTangent_, pose), mount_.chassis.linearVelocity);
    const Vector3 velocity = RestPointVelocity();
    const float lift = Dot(normal, velocity - restPointVelocity_) / stepLength;
    restPointVelocity_ = velocity;
    const float latch = angle_ <= kLatchAngle
                            ? kLatchStiffness * (kLatchAngle - angle_) - kLatchDamping * angularVelocity_
                            : 0.0f;
    return latch - 0.375f * lift - kGravity * (normal.y + 0.001f * wind * std::abs(wind));
}

void LidPart::Turn(float acceleration, float stepLength)
{
    const float before = angle_;
    angle_ += angularVelocity_ * stepLength;
    if (angle_ < 0.0f)
    {
        angle_ = 0.0f;
        angularVelocity_ = before > 0.0f ? angularVelocity_ * -0.5f : 0.0f;
    }
    if (angle_ > kMaxAngle)
    {
        angle_ = kMaxAngle;
        angularVelocity_ = 0.0f;
    }
    angularVelocity_ += acceleration * stepLength;
}

void LidPart::Place()
{
    const float angle = angle_ / kMaxAngle * openAngle_;
    Matrix4 turn;
    MatrixRotationX(turn, isHood_ ? -angle : angle);
    MatrixMultiplyAffine(node->local, restPose, turn);
    node->local.SetTranslation(pivot + TransformDirection(lever_, node->local));
}

void LidPart::CheckRelease()
{
    constexpr float kHolds = 0.25f; // s
    if (state != PART_LOOSE || fullyOpenTime_ <= kHolds)
        return;
    Release();
    body.linearVelocity =
        0.75f * ChassisVelocityAtNode() + 3.0f * node->world.Row(1) - 2.0f * node->world.Row(2);
}

void LidPart::ResetPose()
{
    groundLight.isDirty = true;
    angle_ = angularVelocity_ = fullyOpenTime_ = 0.0f;
    restPointVelocity_ = RestPointVelocity();
}
