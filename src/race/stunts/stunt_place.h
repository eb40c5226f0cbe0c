#pragma once

#include "core/maths.h"

#include <string>
#include <vector>

class RaceTrack;
class RigidBody;
class ScriptState;
namespace KVISUAL
{
class DynamicObject;
}

// Upright, through two marks. Positive on the side from which the first lies to the left.
struct TargetPlane
{
    Vector3 normal;
    float distance = 0.0f;

    float HeightOf(const Vector3& place) const { return Dot(normal, place) - distance; }
    // Whether the way between two places goes through it, from either side.
    bool Crosses(const Vector3& from, const Vector3& to, Vector3& where) const;
};

// A hoop, a ring.
struct TargetDisc
{
    TargetPlane plane;
    Vector3 centre;
    float radius = 0.0f;

    bool Crosses(const Vector3& from, const Vector3& to, Vector3& where) const;
};

// What a stage has for its games: marks, in its dummies.ked, and props. A missing mark ends the program
// with its name.
class StuntPlace
{
public:
    StuntPlace(const ScriptState& marks, const RaceTrack& track) : marks_(marks), track_(track) {}

    Vector3 Mark(const std::string& name) const;
    TargetPlane Plane(const std::string& first, const std::string& second) const;
    // Its normal is the centre mark's upward axis.
    TargetDisc Disc(const std::string& centre, const std::string& edge) const;
    // Null when none has that name. Letters' case does not matter. Whoever asks for one plays with it.
    KVISUAL::DynamicObject* Prop(const std::string& name) const;
    // Ends the program when none has it.
    KVISUAL::DynamicObject& NeededProp(const std::string& name) const;
    const std::vector<RigidBody*>& Playthings() const { return playthings_; }

private:
    const ScriptState& marks_;
    const RaceTrack& track_;
    mutable std::vector<RigidBody*> playthings_;
};
