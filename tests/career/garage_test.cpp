#include "career_world.h"

#include <gtest/gtest.h>

TEST(Garage, CountsTheBestFittedUpgradeOfEachGroup)
{
    CareerWorld world;
    Garage& garage = world.profile->garage;
    constexpr int kMouse = 0, kSmall = 1, kLarge = 2;
    EXPECT_EQ(garage.GetProfileUpgradeModifiers(kMouse)[MODIFIER_ENGINE_TORQUE], 0.0f);

    garage.SetCarUpgraded(kMouse, kSmall, true);
    EXPECT_EQ(garage.GetProfileUpgradeModifiers(kMouse)[MODIFIER_ENGINE_TORQUE], 0.25f);
    EXPECT_FALSE(garage.IsUpgradeDisabled(kMouse, kSmall));

    garage.SetCarUpgraded(kMouse, kLarge, true);
    EXPECT_EQ(garage.GetProfileUpgradeModifiers(kMouse)[MODIFIER_ENGINE_TORQUE], 1.0f);
    EXPECT_TRUE(garage.IsUpgradeDisabled(kMouse, kSmall));
    EXPECT_EQ(garage.GetUpgradeModifiers(kMouse, 0.5f)[MODIFIER_ENGINE_TORQUE], 0.5f);
}

TEST(Garage, SellingIncludesTheUpgrades)
{
    CareerWorld world;
    Garage& garage = world.profile->garage;
    garage.SetCarPurchased(0, true);
    garage.SetCarUpgraded(0, 1, true);
    garage.entries[0].upgradesValue = 4000;
    garage.SetCarPurchased(0, false);
    EXPECT_FALSE(garage.IsCarUpgraded(0, 1));
    EXPECT_EQ(garage.entries[0].upgradesValue, 0);
    garage.SetCarPurchased(0, true);
    EXPECT_EQ(garage.totals.carsOwned, 2);
}

TEST(Garage, UnknownCarsHaveNothing)
{
    CareerWorld world;
    Garage& garage = world.profile->garage;
    for (const int car : {-1, 5, 1000})
    {
        garage.SetCarPurchased(car, true);
        garage.SetCarUpgraded(car, 1, true);
        garage.SetCarLocked(car, false);
        EXPECT_FALSE(garage.IsCarPurchased(car) || garage.IsCarUpgraded(car, 1) || garage.IsCarLocked(car));
        EXPECT_EQ(garage.GetCarClass(car) + garage.GetCarValue(car), 0);
    }
    EXPECT_EQ(garage.totals.carsOwned, 0);
    EXPECT_EQ(garage.GetFunnyCar(0), 3);
    EXPECT_EQ(garage.GetFunnyCar(1), -1);
}
