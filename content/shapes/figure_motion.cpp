#include "shapes/figure_motion.h"

#include "core/format_text.h"

namespace
{
// A joint's range relative to the rest pose in degrees, and the torque that bends it.
struct JointRange
{
    int child;
    bool isHinge;
    Vector2 bend;  // back and forward; for a ball joint also inwards and outwards
    Vector2 twist; // for a ball joint
    float force;   // N m
};

// The shoulders' range is large on purpose: if a hard hit drives them far past a limit, the joint's three
// angles flip, and the arm would be flung about.
constexpr JointRange kRanges[] = {
    {CHEST, false, {-25, 25}, {-30, 30}, 12.0f},
    {HEAD, false, {-40, 40}, {-55, 55}, 3.0f},
    {UPPER_ARM_L, false, {-120, 120}, {-110, 110}, 3.0f},
    {UPPER_ARM_R, false, {-120, 120}, {-110, 110}, 3.0f},
    {UPPER_LEG_L, false, {-40, 60}, {-35, 35}, 6.0f},
    {UPPER_LEG_R, false, {-40, 60}, {-35, 35}, 6.0f},
    {LOWER_ARM_L, true, {-38, 90}, {}, 1.5f},
    {LOWER_ARM_R, true, {-38, 90}, {}, 1.5f},
    {LOWER_LEG_L, true, {-95, 38}, {}, 3.0f},
    {LOWER_LEG_R, true, {-95, 38}, {}, 3.0f},
};

std::string Text(const Vector3& v)
{
    return FormatText("{ %.5f, %.5f, %.5f }", v.x, v.y, v.z);
}

std::string PlaceText(const Matrix4& place)
{
    Quaternion q;
    QuaternionFromMatrix(place, q);
    return FormatText("Orientation = { %.6f, %.6f, %.6f, %.6f }, Position = ", q.x, q.y, q.z, q.w) +
           Text(place.Translation());
}

std::string SegmentsText(const Figure& figure, const BonePlaces& rest)
{
    std::string text = "Segments = {\n";
    for (int i = 0; i < FIGURE_BONES; ++i)
    {
        const BoneShape& bone = figure.Bone(i);
        text +=
            FormatText("    %s = { BoneIndex = %d, Mass = %.2f, Dimension = ", bone.name, i + 1, bone.mass) +
            Text(bone.size) + ",\n        " + PlaceText(rest[i]) + " },\n";
    }
    return text + "}\n";
}

std::string PosesText(const Figure& figure)
{
    std::string text = "EjectPoseSegments = {\n";
    for (const FigurePose& pose : EjectPoses())
    {
        const BonePlaces places = figure.Place(pose);
        text += "    {\n";
        for (int i = 0; i < FIGURE_BONES; ++i)
            text += FormatText("        %s = { ", figure.Bone(i).name) + PlaceText(places[i]) + " },\n";
        text += "    },\n";
    }
    return text + "}\n";
}

std::string ConstraintsText(const Figure& figure, const BonePlaces& rest)
{
    std::string text = "Constraints = {\n";
    for (const JointRange& range : kRanges)
    {
        // The first axis stays with the parent, the second runs along the child. On the left it is reversed,
        // so that outwards has the same sign on both sides.
        const Matrix4& child = rest[range.child];
        const bool isLeft = range.child == UPPER_ARM_L || range.child == UPPER_LEG_L;
        text += FormatText("    { ParentId = %d, ChildId = %d, Joint = { Type = %d,\n        Position = ",
                           figure.Bone(range.child).parent, range.child, range.isHinge ? 1 : 0) +
                Text(figure.JointOf(range.child, rest)) +
                ", MaxForce = " + Text(Vector3{1, 1, 1} * range.force) +
                ",\n        Axis1 = " + Text(child.Row(0)) +
                FormatText(", Limit1 = { %g, %g }", range.bend.x, range.bend.y);
        if (!range.isHinge)
            text += ",\n        Axis2 = " + Text(child.Row(1) * (isLeft ? -1.0f : 1.0f)) +
                    FormatText(", Limit2 = { %g, %g }", range.twist.x, range.twist.y);
        text += " } },\n";
    }
    return text + "}\n";
}
} // namespace

std::string RagdollScript(const Figure& figure)
{
    const BonePlaces rest = figure.Place(RestPose());
    // The game computes the transform from the skin to each bone itself.
    std::string bones =
        "Same = { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 }, { 0, 0, 0, 1 } }\nBones = { ";
    for (int i = 0; i < FIGURE_BONES; ++i)
        bones += "{ ModelToBone = Same }, ";
    return bones + "}\n" + SegmentsText(figure, rest) + ConstraintsText(figure, rest) + PosesText(figure);
}

AnimationSource SteeringAnimation(const Figure& figure)
{
    constexpr int kKeys = 121; // poses are not interpolated: one every 1.5 degrees
    constexpr float kFullLock = 90.0f;
    const BonePlaces rest = figure.Place(RestPose());
    AnimationSource animation{
        .end = kKeys, .frameCount = kKeys, .bones = std::vector<AnimationSource::Bone>(FIGURE_BONES)};
    for (int i = 0; i < FIGURE_BONES; ++i)
    {
        animation.bones[i].parent = figure.Bone(i).parent;
        MatrixMultiplyRigidInverse(rest[i], animation.bones[i].bind, Matrix4());
    }
    for (int key = 0; key < kKeys; ++key)
    {
        const float steering = 2.0f * static_cast<float>(key) / (kKeys - 1) - 1.0f;
        const BonePlaces places = SeatedPlaces(figure, steering * kFullLock);
        for (int i = 0; i < FIGURE_BONES; ++i)
        {
            Matrix4 local = places[i];
            if (const int parent = figure.Bone(i).parent; parent != -1)
                MatrixMultiplyRigidInverse(places[parent], local, places[i]);
            Quaternion rotation;
            QuaternionFromMatrix(local, rotation);
            animation.bones[i].keys.push_back({key, local.Translation(), rotation});
        }
    }
    return animation;
}
