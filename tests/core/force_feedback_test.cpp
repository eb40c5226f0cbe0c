/*
 * Plays forces into a RecordingDevice and looks at which effects it then feels. ForceFeedback sits
 * between the game's calls and the device: it drops repeated requests, adds up bumps, and
 * remembers forces that are suspended or paused. The fixture replaces the Timer clock by nowMs, so
 * time passes only when a test says so. The last two tests cover the steps around it: when a
 * controller offers force feedback at all, and how an effect is converted for SDL.
 */
#include "core/force_feedback.h"

#include "core/controller_settings.h"
#include "core/input_manager.h"
#include "platform/force_output.h"
#include "support/recording_device.h"
#include "support/virtual_pad.h"
#include "support/work_folder.h"

#include <gtest/gtest.h>

#include <algorithm>

using platform::ForceEffect;
using Kind = platform::ForceEffect::Kind;

namespace
{
// Outside the fixture because the clock function captures nothing. No test sets it back, so it
// only grows.
uint64_t nowMs = 0;

class ForceFeedbackTest : public testing::Test
{
protected:
    ForceFeedbackTest()
    {
        // The clock is in nanoseconds, hence the factor of a million.
        Timer::SetClock([] { return nowMs * 1'000'000; });
    }
    ~ForceFeedbackTest() override { Timer::SetClock(nullptr); }

    // The effect of this kind that is playing.
    const ForceEffect* Felt(Kind kind) const
    {
        // The pointer leads into device_.felt, so it is asked for anew after every call that may
        // change the effects.
        for (const auto& [slot, effect] : device_.felt)
            if (effect.kind == kind)
                return &effect;
        return nullptr;
    }

    // Declared before forces_, which refers to it, and therefore destroyed after it.
    RecordingDevice device_;
    ForceFeedback forces_{device_};
};
} // namespace

TEST_F(ForceFeedbackTest, AnEffectIsSentOnlyWhenItChanges)
{
    forces_.PlaySpring(500, 7000, 6000);
    ASSERT_TRUE(Felt(Kind::Spring));
    // The last two arguments of PlaySpring change places here: a condition holds center,
    // coefficient, saturation and dead band.
    EXPECT_EQ(Felt(Kind::Spring)->conditions[0], (ForceEffect::Condition{500, 6000, 7000, 0}));
    EXPECT_EQ(Felt(Kind::Spring)->conditions[1], (ForceEffect::Condition{0, 8000, 8000, 500}));
    forces_.PlaySpring(500, 7000, 6000);
    EXPECT_EQ(device_.requests, 1);
    forces_.PlaySpring(501, 7000, 6000);
    EXPECT_EQ(device_.requests, 2);

    // A refused effect must not be remembered as sent, or the same call would later be dropped as
    // a repetition.
    device_.refuses = true;
    forces_.PlayDamper(4000);
    EXPECT_FALSE(Felt(Kind::Damper));
    device_.refuses = false;
    forces_.PlayDamper(4000);
    EXPECT_TRUE(Felt(Kind::Damper)) << "asked again";
}

TEST_F(ForceFeedbackTest, TheSteeringForceComesFromItsAngle)
{
    // The force is the magnitude times the sine of the angle: 8000 * sin 30° = 4000. Full turns
    // make no difference, so 450 acts like 90 and -330 like 30.
    for (const auto& [degrees, expected] :
         {std::pair{90, 8000}, {270, -8000}, {-90, -8000}, {450, 8000}, {30, 4000}, {-330, 4000}})
    {
        forces_.PlayConstantForceAtAngle(8000, degrees);
        EXPECT_EQ(Felt(Kind::Constant)->magnitude, expected) << degrees;
    }
}

TEST_F(ForceFeedbackTest, SimultaneousBumpsAddUp)
{
    const auto bump = [&](int afterMs, int magnitude)
    {
        nowMs += afterMs;
        forces_.PlayBump(magnitude);
        return Felt(Kind::Square)->magnitude;
    };
    EXPECT_EQ(bump(1000, 3000), 3000);
    EXPECT_EQ(bump(100, 2000), 5000);
    // 249 ms after the first bump but 149 ms after the second, so the sum still counts: each bump
    // starts the 150 ms again. 5000 + 6000 is cut to 10000.
    EXPECT_EQ(bump(149, 6000), 10000);
    // Exactly 150 ms later the previous bump is over, and the sum starts afresh.
    EXPECT_EQ(bump(150, 6000), 6000);
    EXPECT_EQ(Felt(Kind::Square)->durationUs, 150000u);
    EXPECT_EQ(Felt(Kind::Square)->periodUs, 75000u);
}

TEST_F(ForceFeedbackTest, LooseSteeringSuspendsSpringAndDamper)
{
    forces_.PlaySpring(0, 7000, 7000);
    forces_.PlayDamper(3000);
    forces_.PlayEffect(7, 4000, 50);
    EXPECT_FALSE(Felt(Kind::Spring));
    ASSERT_TRUE(Felt(Kind::Damper));
    // Negative damping pushes along with the movement instead of against it. The 3000 asked for
    // earlier is kept for later.
    EXPECT_EQ(Felt(Kind::Damper)->conditions[0].coefficient, -4000);

    // One periodic effect at a time, and each ends the loose steering.
    for (const auto& [kind, wave, periodUs] :
         {std::tuple{5, Kind::Sine, 65000u}, {6, Kind::Square, 100000u}, {2, Kind::Triangle, 150000u}})
    {
        forces_.PlayEffect(kind, 2000, 500);
        // Spring, damper and one wave: the spring is back, and the wave of the previous round is
        // gone.
        EXPECT_EQ(device_.felt.size(), 3u) << kind;
        ASSERT_TRUE(Felt(wave)) << kind;
        EXPECT_EQ(Felt(wave)->periodUs, periodUs);
        EXPECT_EQ(Felt(Kind::Damper)->conditions[0].coefficient, 3000);
    }

    forces_.PlayEffect(7, 4000, 50);
    // Stopping the suspended spring must also forget it, or the end of the loose steering would
    // bring it back. Only the damper remains.
    forces_.StopSpring();
    forces_.StopPeriodicEffects();
    EXPECT_FALSE(Felt(Kind::Spring)) << "let go meanwhile";
    EXPECT_EQ(device_.felt.size(), 1u);
}

TEST_F(ForceFeedbackTest, APausedDeviceIsStill)
{
    forces_.PlayConstantForce(5000);
    forces_.PlayDamper(3000);
    forces_.Pause();
    // Calls during a pause change what Resume will play: the constant force returns with 6000, not
    // 5000, and the damper stopped below stays away.
    forces_.PlayConstantForce(6000);
    EXPECT_TRUE(device_.felt.empty());
    forces_.StopDamper();
    forces_.Resume();
    ASSERT_EQ(device_.felt.size(), 1u);
    EXPECT_EQ(Felt(Kind::Constant)->magnitude, 6000);
}

TEST_F(ForceFeedbackTest, ForcesAreFeltOnlyInPlayAndWhenThePlayerWantsThem)
{
    WorkFolder folder;
    GetControllerSettings() = {.forceMagnitude = 60};
    auto owned = std::make_unique<RecordingDevice>();
    // Taken before the move; the device itself stays where it is, so the reference holds as long
    // as input owns it.
    RecordingDevice& wheel = *owned;
    std::vector<std::unique_ptr<platform::GameDevice>> devices;
    devices.push_back(std::move(owned));
    InputManager input;
    input.Init(std::move(devices));
    Controller& controller = *input.GetController(1);

    input.Update();
    EXPECT_FALSE(controller.GetForceFeedback());
    EXPECT_TRUE(wheel.centersItself);
    input.SetMode(InputManager::GAME_INPUT);
    ASSERT_TRUE(controller.GetForceFeedback());
    EXPECT_FALSE(wheel.centersItself);
    EXPECT_EQ(wheel.gain, 60);

    controller.GetForceFeedback()->PlayDamper(3000);
    // Leaving the game mode stops the damper without a call to StopDamper.
    input.SetMode(InputManager::MENU_INPUT);
    EXPECT_TRUE(wheel.felt.empty());
    GetControllerSettings().forceFeedback = false;
    input.SetMode(InputManager::GAME_INPUT);
    EXPECT_FALSE(controller.GetForceFeedback());
    // The settings are global, so the defaults are put back for other tests.
    GetControllerSettings() = {};
}

TEST(ForceOutput, ForcesAreCutAtTheDevicesLimits)
{
    ForceEffect steering;
    steering.magnitude = -80000;
    const SDL_HapticEffect constant = platform::ToHapticEffect(steering);
    EXPECT_EQ(constant.type, SDL_HAPTIC_CONSTANT);
    // Limited to -32767, so that both directions are equally strong.
    EXPECT_EQ(constant.constant.level, -32767);
    EXPECT_EQ(constant.constant.length, SDL_HAPTIC_INFINITY);

    ForceEffect spring;
    spring.kind = Kind::Spring;
    // Center and coefficient scale 10000 to 32767, saturation and dead band to 65535. So -5000
    // gives -16383.5, cut to -16383, and a dead band of 5000 gives 32767; the 20000 and 12000
    // exceed the scale and end at its limit.
    spring.conditions[0] = {20000, -5000, 12000, 5000};
    const SDL_HapticCondition condition = platform::ToHapticEffect(spring).condition;
    EXPECT_EQ(condition.center[0], 32767);
    EXPECT_EQ(condition.left_coeff[0], -16383);
    EXPECT_EQ(condition.right_sat[0], 65535);
    EXPECT_EQ(condition.deadband[0], 32767);
}
