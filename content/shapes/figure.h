#pragma once

#include "core/maths.h"

#include <array>

// The drivers' body. Metres and degrees; x is to the driver's right, y up, z ahead. The
// origin lies between the hips.

// In the order of the game's ragdolls. Left comes before right.
enum FigureBone
{
    HEAD,
    CHEST,
    BELLY,
    UPPER_ARM_L,
    LOWER_ARM_L,
    UPPER_ARM_R,
    LOWER_ARM_R,
    UPPER_LEG_L,
    LOWER_LEG_L,
    UPPER_LEG_R,
    LOWER_LEG_R,
    FIGURE_BONES,
};

// One place for each bone: its box's middle, y along its length towards the body.
using BonePlaces = std::array<Matrix4, FIGURE_BONES>;

struct BoneShape
{
    const char* name; // in the game's files
    int parent;       // -1: the root
    Vector3 joint;    // from the parent's joint, standing with the arms down
    Vector3 middle;   // of its box, from its own joint
    Vector3 size;
    float mass; // kg
};

// How far a limb is lifted from where it hangs.
struct Lift
{
    float ahead = 0.0f;
    float outwards = 0.0f;
    float twist = 0.0f; // to the outside
};

struct FigurePose
{
    Vector3 root;                                // where the hips are
    float lean = 0.0f, roll = 0.0f;              // of the whole body: ahead, to the right
    Lift back, neck;                             // outwards and twist are to the right
    Lift arms[2], legs[2];                       // left, right
    float elbows[2] = {0, 0}, knees[2] = {0, 0}; // bent by
};

class Figure
{
public:
    explicit Figure(float height); // 1.8 is as the table has it

    const BoneShape& Bone(int bone) const { return bones_[bone]; }
    float Scale() const { return scale_; }

    BonePlaces Place(const FigurePose& pose) const;
    // Where a bone begins, in the pose that these places show.
    Vector3 JointOf(int bone, const BonePlaces& places) const;
    // Bends an arm or a leg so that it ends at the point, its elbow or knee towards `side`.
    void Reach(BonePlaces& places, int upperBone, const Vector3& end, const Vector3& side) const;

private:
    Matrix4 FromJoint(int bone, const Matrix4& rotation, const Vector3& joint) const;

    float scale_;
    std::array<BoneShape, FIGURE_BONES> bones_;
};

// Halfway between all that the joints allow: arms and legs out, everything a little bent. The
// ragdoll's limits count from here, and the skin is made in this pose.
FigurePose RestPose();
// What a driver may be doing when he leaves his car.
std::array<FigurePose, 8> EjectPoses();

// The steering wheel of every car, as the driver's hands expect it: from the driver's seat
// (DriverLoc). Its column rises towards him by `tilt`.
struct SteeringWheel
{
    Vector3 middle{0.0f, 0.29f, 0.375f};
    float radius = 0.17f;
    float tilt = 25.0f;
};
// Seated, with the wheel turned by the angle in degrees, to the right.
BonePlaces SeatedPlaces(const Figure& figure, float wheelAngle);
