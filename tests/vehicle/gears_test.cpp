#include "support/database.h"
#include "support/test_drive.h"

#include <gtest/gtest.h>

namespace
{
class GearsByHand : public ::testing::Test
{
protected:
    GearsByHand() { driver_.player.controls.automaticGearbox = false; }

    void Press(int shift)
    {
        driver_.keys.shift = shift;
        driver_.Step();
        driver_.keys.shift = 0;
    }
    int Gear() const { return driver_.car->drivetrain.gearbox.currentGear; }

    const TestDatabase database_;
    TestGround ground_;
    TestDriver driver_{ground_, MARLIN};
};
} // namespace

// Keys that are held before the start need not be pressed again.
TEST_F(GearsByHand, APressOnTheGridCountsAtTheStart)
{
    driver_.keys.gas = true;
    driver_.player.controls.held = PlayerControls::HOLD_CAR;
    Press(1);
    driver_.Run(0.5f);
    EXPECT_EQ(Gear(), GEAR_NEUTRAL);
    driver_.player.controls.held = 0;
    driver_.Run(1.5f);
    EXPECT_EQ(Gear(), 1);
    EXPECT_GT(driver_.SpeedAhead(), 3.0f);
}

TEST_F(GearsByHand, TwoQuickPressesChangeTwoGears)
{
    driver_.car->drivetrain.gearbox.EngageAtOnce(4);
    Press(-1);
    driver_.Run(0.05f);
    Press(-1);
    driver_.Run(1.0f);
    EXPECT_EQ(Gear(), 2);
}
