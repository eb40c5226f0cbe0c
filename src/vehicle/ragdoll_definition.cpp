#include "vehicle/ragdoll_definition.h"

#include "core/fatal_error.h"
#include "core/units.h"
#include "script/script_state.h"

#include <algorithm>

namespace
{
const char* const kNames[RAGDOLL_SEGMENTS] = {
    "head",        "upper_torso", "lower_torso", "upper_arm_l", "lower_arm_l", "upper_arm_r",
    "lower_arm_r", "upper_leg_l", "lower_leg_l", "upper_leg_r", "lower_leg_r",
};

Matrix4 PlaceOf(const ScriptValueRef& segment)
{
    const Vector4 q = segment.GetFieldVector4("Orientation");
    Matrix4 place;
    MatrixFromQuaternion(place, {q.x, q.y, q.z, q.w});
    place.SetTranslation(segment.GetFieldVector3("Position"));
    return place;
}

Vector2 InRadians(const Vector2& degrees)
{
    return {degrees.x * kDegree, degrees.y * kDegree};
}

BodyShape BoxOf(const Vector3& size)
{
    BodyShape shape;
    shape.box.half = size * 0.5f;
    const Vector3 sq{size.x * size.x, size.y * size.y, size.z * size.z};
    const Vector3 inertia = Vector3{sq.y + sq.z, sq.x + sq.z, sq.x + sq.y} * (1.0f / 12.0f);
    // A thin limb would spin about its length too fast for the step size.
    const float least = 0.1f * std::max({inertia.x, inertia.y, inertia.z});
    shape.SetInertia({std::max(inertia.x, least), std::max(inertia.y, least), std::max(inertia.z, least)});
    return shape;
}
} // namespace

RagdollDefinition::RagdollDefinition(const std::string& fileName) : fileName_(fileName)
{
    ScriptState script("ragdoll");
    script.RunFile(fileName);
    ReadBones(script);
    ReadSegments(script);
    ReadEjectPoses(script);
    ReadConstraints(script);
}

// A mandatory table.
ScriptValueRef RagdollDefinition::Required(const ScriptValueRef& value, const char* name) const
{
    if (!value.IsTable())
        FatalError("%s: expected a table %s", fileName_.c_str(), name);
    return value;
}

void RagdollDefinition::ReadBones(const ScriptState& script)
{
    const ScriptStackGuard guard(script);
    const ScriptValueRef list = Required(script.GetGlobal("Bones"), "Bones");
    for (int bone = 0; bone < RAGDOLL_SEGMENTS; ++bone)
    {
        const ScriptStackGuard rowGuard(script);
        const ScriptValueRef entry = Required(ScriptValueRef::FromIndex(list, bone + 1), "for each bone");
        const ScriptValueRef rows = Required(entry.GetField("ModelToBone"), "ModelToBone");
        for (int row = 0; row < 4; ++row)
        {
            const Vector4 values = ScriptValueRef::FromIndex(rows, row + 1).ToVector4();
            std::copy_n(&values.x, 4, boneMatrices[bone][row]);
        }
    }
}

void RagdollDefinition::ReadSegments(const ScriptState& script)
{
    const ScriptStackGuard guard(script);
    const ScriptValueRef list = Required(script.GetGlobal("Segments"), "Segments");
    for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
    {
        const ScriptValueRef segment = Required(list.GetField(kNames[i]), kNames[i]);
        const Vector3 size = segment.GetFieldVector3("Dimension");
        masses[i] = segment.GetFieldFloat("Mass");
        bones[i] = segment.GetFieldInt("BoneIndex") - 1;
        if (!(masses[i] > 0.0f) || !(std::max({size.x, size.y, size.z}) > 0.0f))
            FatalError("%s: segment %s needs a Mass and a Dimension above 0", fileName_.c_str(), kNames[i]);
        if (bones[i] < 0 || bones[i] >= RAGDOLL_SEGMENTS)
            FatalError("%s: segment %s names bone %d of %d", fileName_.c_str(), kNames[i], bones[i] + 1,
                       RAGDOLL_SEGMENTS);
        rest[i] = PlaceOf(segment);
        shapes[i] = BoxOf(size);

        Matrix4& bone = boneMatrices[bones[i]];
        Matrix4 place;
        MatrixMultiplyAffine(place, rest[i], bone);
        MatrixMultiplyRigidInverse(place, bone, bone);
    }
}

void RagdollDefinition::ReadEjectPoses(const ScriptState& script)
{
    const ScriptStackGuard guard(script);
    const ScriptValueRef list = script.GetGlobal("EjectPoseSegments");
    const int count = list.IsTable() ? std::min(list.Length(), kPoses) : 0;
    for (int pose = 0; pose < count; ++pose)
    {
        const ScriptStackGuard poseGuard(script);
        const ScriptValueRef segments =
            Required(ScriptValueRef::FromIndex(list, pose + 1), "for each eject pose");
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            ejectPoses[pose][i] = PlaceOf(Required(segments.GetField(kNames[i]), kNames[i]));
    }
    std::fill(ejectPoses.begin() + count, ejectPoses.end(), count > 0 ? ejectPoses[0] : rest);
}

void RagdollDefinition::ReadConstraints(const ScriptState& script)
{
    const ScriptStackGuard guard(script);
    const ScriptValueRef list = Required(script.GetGlobal("Constraints"), "Constraints");
    const int count = list.Length();
    if (count > kMaxConstraints)
        FatalError("%s: expected at most %d constraints, found %d", fileName_.c_str(), kMaxConstraints,
                   count);
    for (int i = 0; i < count; ++i)
    {
        const ScriptStackGuard rowGuard(script);
        const ScriptValueRef row = Required(ScriptValueRef::FromIndex(list, i + 1), "for each constraint");
        const ScriptValueRef joint = Required(row.GetField("Joint"), "Joint");
        Constraint constraint{.type = joint.GetFieldInt("Type"),
                              .parent = row.GetFieldInt("ParentId"),
                              .child = row.GetFieldInt("ChildId"),
                              .position = joint.GetFieldVector3("Position"),
                              .maxForce = joint.GetFieldVector3("MaxForce"),
                              .axis1 = joint.GetFieldVector3("Axis1"),
                              .limit1 = InRadians(joint.GetFieldVector2("Limit1"))};
        if (constraint.type == LIMITED_BALL)
        {
            constraint.axis2 = joint.GetFieldVector3("Axis2");
            constraint.limit2 = InRadians(joint.GetFieldVector2("Limit2"));
        }
        for (const int segment : {constraint.parent, constraint.child})
            if (segment < 0 || segment >= RAGDOLL_SEGMENTS)
                FatalError("%s: constraint %d joins segment %d of %d", fileName_.c_str(), i + 1, segment,
                           RAGDOLL_SEGMENTS);
        constraints.push_back(constraint);
    }
}
