#pragma once

#include "physics/rigid_body.h"
#include "render/file_cache.h"

#include <array>
#include <string>
#include <vector>

class ScriptState;
class ScriptValueRef;

// The bodies of a thrown driver, in the order used everywhere.
enum RagdollSegment
{
    SEGMENT_HEAD,
    SEGMENT_UPPER_TORSO,
    SEGMENT_LOWER_TORSO,
    SEGMENT_UPPER_ARM_L,
    SEGMENT_LOWER_ARM_L,
    SEGMENT_UPPER_ARM_R,
    SEGMENT_LOWER_ARM_R,
    SEGMENT_UPPER_LEG_L,
    SEGMENT_LOWER_LEG_L,
    SEGMENT_UPPER_LEG_R,
    SEGMENT_LOWER_LEG_R,
    RAGDOLL_SEGMENTS,
};

// One matrix per segment or bone.
using RagdollMatrices = std::array<Matrix4, RAGDOLL_SEGMENTS>;

// A driver's build and joints, from a data script such as "data/drivers/male.ini".
class RagdollDefinition
{
public:
    enum JointKind
    {
        LIMITED_BALL = 0,
        HINGE = 1,
    };

    struct Constraint
    {
        int type = LIMITED_BALL; // other types are ignored
        int parent = 0, child = 0;
        Vector3 position{};
        Vector3 maxForce{}; // N m of resistance about each axis
        Vector3 axis1{}, axis2{};
        Vector2 limit1{}, limit2{}; // rad, lower and upper
    };

    static constexpr int kPoses = 8;
    static constexpr int kMaxConstraints = 10;

    explicit RagdollDefinition(const std::string& fileName);

    RagdollMatrices rest;         // segment poses in the skin's space
    RagdollMatrices boneMatrices; // from the skin's space to each bone's segment, by bone number
    std::array<int, RAGDOLL_SEGMENTS> bones{};
    std::array<BodyShape, RAGDOLL_SEGMENTS> shapes;
    std::array<float, RAGDOLL_SEGMENTS> masses{}; // kg
    std::array<RagdollMatrices, kPoses> ejectPoses;
    std::vector<Constraint> constraints;

private:
    ScriptValueRef Required(const ScriptValueRef& value, const char* name) const;
    void ReadBones(const ScriptState& script);
    void ReadSegments(const ScriptState& script);
    void ReadEjectPoses(const ScriptState& script);
    void ReadConstraints(const ScriptState& script);

    std::string fileName_;
};

using RagdollDefinitionCache = FileCache<RagdollDefinition>;
