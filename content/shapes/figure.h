#pragma once

#include "core/maths.h"

#include <array>

// The drivers' body. Metres and degrees; x points to the driver's right, y up, z forward. The origin is
// between the hips.

// In the same order as the game's ragdolls, left before right.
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

// A transform for each bone: centred on its box, with y along the bone towards the body.
using BonePlaces = std::array<Matrix4, FIGURE_BONES>;

struct BoneShape
{
    const char* name; // in the game's files
    int parent;       // -1 for the root
    Vector3 joint;    // relative to the parent's joint, standing with arms down
    Vector3 middle;   // of its box, relative to its own joint
    Vector3 size;
    float mass; // kg
};

// How far a limb is raised from hanging down.
struct Lift
{
    float ahead = 0.0f;
    float outwards = 0.0f;
    float twist = 0.0f; // outwards
};

struct FigurePose
{
    Vector3 root;                                // position of the hips
    float lean = 0.0f, roll = 0.0f;              // of the whole body: forwards, to the right
    Lift back, neck;                             // here, outwards and twist mean to the right
    Lift arms[2], legs[2];                       // left, right
    float elbows[2] = {0, 0}, knees[2] = {0, 0}; // bend of the joints
};

class Figure
{
public:
    explicit Figure(float height); // at 1.8 m the table's values are used as they are

    const BoneShape& Bone(int bone) const { return bones_[bone]; }
    float Scale() const { return scale_; }

    BonePlaces Place(const FigurePose& pose) const;
    // A bone's joint in this pose.
    Vector3 JointOf(int bone, const BonePlaces& places) const;
    // Bends an arm or leg to reach the point, with the elbow or knee towards `side`.
    void Reach(BonePlaces& places, int upperBone, const Vector3& end, const Vector3& side) const;

private:
    Matrix4 FromJoint(int bone, const Matrix4& rotation, const Vector3& joint) const;

    float scale_;
    std::array<BoneShape, FIGURE_BONES> bones_;
};

// The middle of all joint ranges: arms and legs out, everything slightly bent. The ragdoll's limits are
// relative to this pose, and the skin is modelled in it.
FigurePose RestPose();
// Poses for drivers leaving their cars.
std::array<FigurePose, 8> EjectPoses();

// Where the drivers' hands expect the steering wheel, relative to the seat (DriverLoc). Its column is tilted
// up towards the driver.
struct SteeringWheel
{
    Vector3 middle{0.0f, 0.29f, 0.375f};
    float radius = 0.17f;
    float tilt = 25.0f;
};
// Seated, with the wheel turned to the right by this angle in degrees.
BonePlaces SeatedPlaces(const Figure& figure, float wheelAngle);
