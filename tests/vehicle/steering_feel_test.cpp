#include "core/controller.h"
#include "core/force_feedback.h"
#include "support/recording_device.h"
#include "support/test_drive.h"

#include <gtest/gtest.h>

using Kind = platform::ForceEffect::Kind;

namespace
{
class FeltWheel : public Controller
{
public:
    FeltWheel() : Controller(CONTROLLER_TYPE_WHEEL, {}, "Wheel") {}

    void Start() override {}
    void Stop() override {}
    bool IsActionPressed(int) const override { return false; }
    bool IsActionDown(int) const override { return false; }
    CaptureState Capture() override { return CONTROLLER_REMAP_ERROR; }
    ForceFeedback* GetForceFeedback() override { return &forces; }

    const platform::ForceEffect* Felt(Kind kind) const
    {
        for (const auto& [slot, effect] : device.felt)
            if (effect.kind == kind)
                return &effect;
        return nullptr;
    }
    // Positive to the right.
    int Push() const { return Felt(Kind::Constant) ? Felt(Kind::Constant)->magnitude : 0; }

    RecordingDevice device;
    ForceFeedback forces{device};
};

class SteeringFeelTest : public ::testing::Test
{
protected:
    void Drive(float seconds)
    {
        for (int i = 0; i < std::lround(seconds * 50); ++i)
        {
            driver_.Step();
            driver_.Step();
            driver_.car->UpdateForceFeedback(wheel_, 20);
        }
    }

    const TestDatabase database_;
    TestGround ground_;
    TestDriver driver_{ground_, MARLIN};
    FeltWheel wheel_;
};
} // namespace

TEST_F(SteeringFeelTest, TheWheelCentresItselfAndConveysTheGround)
{
    driver_.keys.gas = true;
    Drive(4);
    EXPECT_NEAR(wheel_.Push(), 0, 100);
    EXPECT_GT(wheel_.Felt(Kind::Spring)->conditions[0].coefficient, 5000) << "it centres itself at speed";
    EXPECT_FALSE(wheel_.Felt(Kind::Sine));

    driver_.keys.right = true;
    Drive(0.5f);
    const int inBend = wheel_.Push();
    EXPECT_GT(std::abs(inBend), 1000);
    driver_.keys = {.gas = true, .left = true};
    Drive(1);
    EXPECT_LT(wheel_.Push() * inBend, 0) << "left corners pull the other way";

    ground_.SetSurface("Dirt");
    Drive(0.1f);
    EXPECT_TRUE(wheel_.Felt(Kind::Sine)) << "gravel rumbles";
    ground_.SetSurface("Mud");
    Drive(0.1f);
    EXPECT_FALSE(wheel_.Felt(Kind::Sine)) << "in mud the steering goes light";

    driver_.car->body.pose.SetTranslation({0, 20, 0});
    Drive(0.2f);
    EXPECT_TRUE(wheel_.device.felt.empty()) << "there is no resistance in the air";
}

TEST_F(SteeringFeelTest, AHitShakesTheWheelAlikeFromBothSides)
{
    int shaking[2] = {};
    for (const int side : {0, 1})
    {
        CarDamage& damage = driver_.car->damage;
        damage.strongestImpulse = 5.0f * driver_.car->body.mass;
        damage.strongestNormal = {side ? 1.0f : -1.0f, 0, 0};
        for (; shaking[side] < 100; ++shaking[side])
        {
            Drive(0.02f);
            if (shaking[side] > 5 && wheel_.Push() == 0)
                break;
        }
    }
    EXPECT_GT(shaking[0], 10);
    EXPECT_LT(shaking[0], 100);
    EXPECT_EQ(shaking[0], shaking[1]);
}
