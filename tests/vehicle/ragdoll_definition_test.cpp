#include "support/fatal.h"
#include "support/work_folder.h"
#include "vehicle/ragdoll_definition.h"

#include <fstream>

namespace
{
// A complete definition; each case adds to it or breaks it.
const char* const kScript = R"(
Bones, Segments, Constraints = {}, {}, {}
Names = { "head", "upper_torso", "lower_torso", "upper_arm_l", "lower_arm_l", "upper_arm_r",
          "lower_arm_r", "upper_leg_l", "lower_leg_l", "upper_leg_r", "lower_leg_r" }
Same = { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 }, { 0, 0, 0, 1 } }
function PosesAt(x)
    local pose = {}
    for _, name in ipairs(Names) do pose[name] = { Orientation = { 0, 0, 0, 1 }, Position = { x, 0, 0 } } end
    return pose
end
for i, name in ipairs(Names) do
    Bones[i] = { ModelToBone = Same }
    Segments[name] = { BoneIndex = 12 - i, Mass = 2, Dimension = { 0.2, 0.6, 0.2 },
                       Orientation = { 0, 0, 0.70710678, 0.70710678 }, Position = { i, 0, 0 } }
end
)";

class Definition : public testing::Test
{
protected:
    RagdollDefinition Read(const std::string& more)
    {
        std::ofstream("Male.ini") << kScript << more;
        return RagdollDefinition("Male.ini");
    }

    WorkFolder folder_;
};
} // namespace

TEST_F(Definition, DescribesADriver)
{
    const RagdollDefinition driver = Read(R"(
Segments.head.Dimension = { 1, 0.1, 0.1 }
Constraints[1] = { ParentId = 1, ChildId = 0, Joint = { Type = 1, Axis1 = { 1, 0, 0 }, Limit1 = { -45, 90 } } }
Constraints[2] = { ParentId = 2, ChildId = 1, Joint = { Type = 0, Axis2 = { 0, 1, 0 }, Limit2 = { -180, 90 } } })");

    EXPECT_EQ(driver.shapes[1].box.half, (Vector3{0.1f, 0.3f, 0.1f}));
    EXPECT_NEAR(driver.shapes[1].unitInertia.y, 0.08f / 12.0f, 1e-6f);
    // The inertia of a rod about its length is raised to a tenth of the other two.
    EXPECT_NEAR(driver.shapes[0].unitInertia.x, 0.1f * 1.01f / 12.0f, 1e-6f);

    // The bone's matrix transforms the skin, which is modelled in the rest pose, into the segment's frame.
    EXPECT_EQ(driver.bones[3], 7);
    const Vector3 inSegment =
        TransformPoint(driver.rest[3].Translation() + Vector3{0, 2, 0}, driver.boneMatrices[7]);
    EXPECT_LT(Length(inSegment - Vector3{2, 0, 0}), 1e-5f);

    EXPECT_NEAR(driver.constraints[0].limit1.x, -0.785398f, 1e-5f);
    EXPECT_NEAR(driver.constraints[1].limit2.y, 1.570796f, 1e-5f);
    EXPECT_EQ(driver.constraints[1].axis2.y, 1.0f);
}

TEST_F(Definition, HasEightPosesHoweverManyAreGiven)
{
    const auto placeIn = [](const RagdollDefinition& driver, int pose)
    { return driver.ejectPoses[pose][SEGMENT_LOWER_TORSO].Translation().x; };

    const RagdollDefinition none = Read("");
    EXPECT_EQ(placeIn(none, 7), 3.0f); // the rest pose
    const RagdollDefinition two = Read("EjectPoseSegments = { PosesAt(20), PosesAt(21) }");
    EXPECT_EQ(placeIn(two, 1), 21.0f);
    EXPECT_EQ(placeIn(two, 7), 20.0f);
    const RagdollDefinition ten =
        Read("EjectPoseSegments = {} for i = 1, 10 do EjectPoseSegments[i] = PosesAt(i) end");
    EXPECT_EQ(placeIn(ten, 7), 8.0f);
}

TEST_F(Definition, IsRefusedByNameWhenItCannotWork)
{
    const std::pair<const char*, const char*> cases[] = {
        {"Segments.head.Mass = nil", "segment head needs a Mass"},
        {"Segments.lower_leg_r.Dimension = nil", "segment lower_leg_r needs a Mass and a Dimension"},
        {"Segments.head.BoneIndex = 12", "segment head names bone 12 of 11"},
        {"Segments.head.BoneIndex = nil", "segment head names bone 0 of 11"},
        {"Segments.head = nil", "expected a table head"},
        {"Bones[4] = nil", "expected a table for each bone"},
        {"Constraints = nil", "expected a table Constraints"},
        {"Constraints[1] = { ParentId = 0, ChildId = 11, Joint = {} }",
         "constraint 1 joins segment 11 of 11"},
        {"for i = 1, 11 do Constraints[i] = { ParentId = 0, ChildId = 1, Joint = {} } end",
         "expected at most 10 constraints, found 11"},
    };
    for (const auto& mistake : cases)
    {
        EXPECT_FATAL(Read(mistake.first), mistake.second);
        EXPECT_FATAL(Read(mistake.first), "Male.ini");
    }
}

TEST_F(Definition, IsSharedUnderAnySpelling)
{
    Read("");
    const auto first = RagdollDefinitionCache::Acquire("Male.ini");
    EXPECT_EQ(RagdollDefinitionCache::Acquire("MALE.INI"), first);
}
