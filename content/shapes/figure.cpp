#include "shapes/figure.h"

#include "core/units.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr BoneShape kMan[FIGURE_BONES] = {
    {"head", CHEST, {0.0f, 0.32f, 0.01f}, {0.0f, 0.14f, 0.01f}, {0.21f, 0.27f, 0.25f}, 6.0f},
    {"upper_torso", BELLY, {0.0f, 0.21f, 0.0f}, {0.0f, 0.14f, 0.0f}, {0.34f, 0.29f, 0.21f}, 18.0f},
    {"lower_torso", -1, {}, {0.0f, 0.08f, 0.0f}, {0.30f, 0.25f, 0.20f}, 15.0f},
    {"upper_arm_l", CHEST, {-0.20f, 0.25f, 0.0f}, {0.0f, -0.14f, 0.0f}, {0.10f, 0.28f, 0.10f}, 4.0f},
    {"lower_arm_l", UPPER_ARM_L, {0.0f, -0.29f, 0.0f}, {0.0f, -0.17f, 0.0f}, {0.09f, 0.34f, 0.09f}, 3.5f},
    {"upper_arm_r", CHEST, {0.20f, 0.25f, 0.0f}, {0.0f, -0.14f, 0.0f}, {0.10f, 0.28f, 0.10f}, 4.0f},
    {"lower_arm_r", UPPER_ARM_R, {0.0f, -0.29f, 0.0f}, {0.0f, -0.17f, 0.0f}, {0.09f, 0.34f, 0.09f}, 3.5f},
    {"upper_leg_l", BELLY, {-0.10f, 0.0f, 0.0f}, {0.0f, -0.21f, 0.0f}, {0.15f, 0.42f, 0.15f}, 8.5f},
    {"lower_leg_l", UPPER_LEG_L, {0.0f, -0.43f, 0.0f}, {0.0f, -0.23f, 0.01f}, {0.12f, 0.48f, 0.15f}, 6.0f},
    {"upper_leg_r", BELLY, {0.10f, 0.0f, 0.0f}, {0.0f, -0.21f, 0.0f}, {0.15f, 0.42f, 0.15f}, 8.5f},
    {"lower_leg_r", UPPER_LEG_R, {0.0f, -0.43f, 0.0f}, {0.0f, -0.23f, 0.01f}, {0.12f, 0.48f, 0.15f}, 6.0f},
};

// From the elbow to the grip of the hand, and from the knee to the ankle.
constexpr float kForearm = 0.30f, kShin = 0.43f;

Matrix4 Product(const Matrix4& a, const Matrix4& b)
{
    Matrix4 out;
    MatrixMultiplyAffine(out, a, b);
    return out;
}

// `side` is 1 on the right, -1 on the left.
Matrix4 Lifted(const Lift& lift, float side)
{
    Matrix4 twist, outwards, ahead;
    MatrixRotationY(twist, lift.twist * side * kDegree);
    MatrixRotationZ(outwards, lift.outwards * side * kDegree);
    MatrixRotationX(ahead, -lift.ahead * kDegree);
    return Product(Product(twist, outwards), ahead);
}

Matrix4 Bent(float degrees)
{
    Matrix4 bend;
    MatrixRotationX(bend, degrees * kDegree);
    return bend;
}
} // namespace

Figure::Figure(float height) : scale_(height / 1.8f)
{
    std::copy(std::begin(kMan), std::end(kMan), bones_.begin());
    for (BoneShape& bone : bones_)
    {
        bone.joint *= scale_;
        bone.middle *= scale_;
        bone.size *= scale_;
        bone.mass *= scale_ * scale_ * scale_;
    }
}

Matrix4 Figure::FromJoint(int bone, const Matrix4& rotation, const Vector3& joint) const
{
    Matrix4 place = rotation;
    place.SetTranslation(joint + TransformDirection(bones_[bone].middle, rotation));
    return place;
}

Vector3 Figure::JointOf(int bone, const BonePlaces& places) const
{
    return TransformPoint(-bones_[bone].middle, places[bone]);
}

BonePlaces Figure::Place(const FigurePose& pose) const
{
    Matrix4 lean, roll;
    MatrixRotationX(lean, pose.lean * kDegree);
    MatrixRotationZ(roll, -pose.roll * kDegree);

    BonePlaces places;
    places[BELLY] = FromJoint(BELLY, Product(lean, roll), pose.root);
    const auto place = [&](int bone, const Matrix4& turn)
    {
        const BoneShape& shape = bones_[bone];
        const Matrix4& parent = places[shape.parent];
        const Vector3 joint = TransformPoint(shape.joint - bones_[shape.parent].middle, parent);
        Matrix4 rotation = Product(turn, parent);
        rotation.SetTranslation({});
        places[bone] = FromJoint(bone, rotation, joint);
    };
    // The trunk rises from its joints instead of hanging down, so it leans the other way.
    const auto upright = [](const Lift& lift) {
        return Lifted({-lift.ahead, -lift.outwards, lift.twist}, 1.0f);
    };
    place(CHEST, upright(pose.back));
    place(HEAD, upright(pose.neck));
    for (const int right : {0, 1})
    {
        const float side = right ? 1.0f : -1.0f;
        const int arm = right ? UPPER_ARM_R : UPPER_ARM_L, leg = right ? UPPER_LEG_R : UPPER_LEG_L;
        place(arm, Lifted(pose.arms[right], side));
        place(arm + 1, Bent(-pose.elbows[right]));
        place(leg, Lifted(pose.legs[right], side));
        place(leg + 1, Bent(pose.knees[right]));
    }
    return places;
}

void Figure::Reach(BonePlaces& places, int upperBone, const Vector3& end, const Vector3& side) const
{
    const bool isLeg = upperBone == UPPER_LEG_L || upperBone == UPPER_LEG_R;
    const BoneShape& upper = bones_[upperBone];
    const Vector3 joint = TransformPoint(upper.joint - bones_[upper.parent].middle, places[upper.parent]);
    const float upperLength = Length(bones_[upperBone + 1].joint);
    const float lowerLength = (isLeg ? kShin : kForearm) * scale_;

    // The two bones and the distance to the point form a triangle. If it is out of reach, the limb is
    // straight.
    const Vector3 way = Normalized(end - joint);
    const float distance = std::min(Length(end - joint), 0.995f * (upperLength + lowerLength));
    const float along =
        (distance * distance + upperLength * upperLength - lowerLength * lowerLength) / (2 * distance);
    const float height = std::sqrt(std::max(0.0f, upperLength * upperLength - along * along));
    const Vector3 out = Normalized(side - way * Dot(side, way));
    const Vector3 middle = joint + way * along + out * height;

    // Elbows point back, with the forearm in front; knees bend the other way.
    const Vector3 hinge = Normalized(Cross(way, out)) * (isLeg ? -1.0f : 1.0f);
    const auto place = [&](int bone, const Vector3& from, const Vector3& to)
    {
        Matrix4 rotation;
        rotation.SetRow(0, hinge);
        rotation.SetRow(1, Normalized(from - to));
        rotation.SetRow(2, Cross(hinge, rotation.Row(1)));
        places[bone] = FromJoint(bone, rotation, from);
    };
    place(upperBone, joint, middle);
    place(upperBone + 1, middle, joint + way * distance);
}

FigurePose RestPose()
{
    FigurePose pose;
    for (const int side : {0, 1})
    {
        pose.arms[side] = {.ahead = 25, .outwards = 50};
        pose.elbows[side] = 40;
        pose.legs[side] = {.ahead = 25, .outwards = 12};
        pose.knees[side] = 40;
    }
    return pose;
}

std::array<FigurePose, 8> EjectPoses()
{
    const auto both = [](const Lift& arms, float elbows, const Lift& legs, float knees)
    {
        FigurePose pose;
        for (const int side : {0, 1})
        {
            pose.arms[side] = arms;
            pose.elbows[side] = elbows;
            pose.legs[side] = legs;
            pose.knees[side] = knees;
        }
        return pose;
    };
    std::array<FigurePose, 8> poses;
    poses[0] = RestPose();
    poses[1] = both({70, 50}, 20, {5, 8}, 10);   // still reaching for the wheel
    poses[2] = both({20, 95}, 10, {15, 30}, 10); // a starfish
    poses[3] = both({45, 25}, 80, {60, 10}, 90); // a parcel
    poses[4] = both({25, 50}, 40, {0, 8}, 10);
    poses[4].arms[1] = {80, 60}; // a swimmer
    poses[5] = both({30, 70}, 70, {25, 12}, 30);
    poses[5].legs[0] = {60, 10}; // a hurdler
    poses[5].knees[0] = 70;
    poses[6] = both({60, 60}, 30, {45, 15}, 60); // still seated
    poses[7] = both({5, 40}, 30, {10, 20}, 70);  // a swan
    poses[7].back.ahead = -12;
    return poses;
}

BonePlaces SeatedPlaces(const Figure& figure, float wheelAngle)
{
    constexpr float kGrip = 12.0f; // degrees above the middle of the wheel, on both sides
    const SteeringWheel wheel;
    FigurePose pose;
    // Shorter drivers move the seat forward.
    pose.root = Vector3{0.0f, -0.08f, 0.5f * (1.0f - figure.Scale())};
    pose.lean = -16;
    pose.back.ahead = 6;
    pose.neck.ahead = 10;
    // Looking into the corner.
    pose.neck.twist = 0.2f * wheelAngle;
    BonePlaces places = figure.Place(pose);

    // The wheel's own axes: to the right, and up along its plane.
    const float tilt = wheel.tilt * kDegree;
    const Vector3 right{1, 0, 0}, up{0, std::cos(tilt), std::sin(tilt)};
    for (const float side : {-1.0f, 1.0f})
    {
        const float angle = kDegree * (side > 0 ? kGrip - wheelAngle : 180.0f - kGrip - wheelAngle);
        const Vector3 grip = wheel.middle + (right * std::cos(angle) + up * std::sin(angle)) * wheel.radius;
        figure.Reach(places, side > 0 ? UPPER_ARM_R : UPPER_ARM_L, grip, {0.8f * side, -1.0f, -0.2f});
        const Vector3 pedal = Vector3{0.13f * side, -0.26f, 0.74f} * figure.Scale();
        figure.Reach(places, side > 0 ? UPPER_LEG_R : UPPER_LEG_L, pedal, {0.15f * side, 1.0f, 0.2f});
    }
    return places;
}
