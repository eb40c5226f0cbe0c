#include "vehicle/test_drive.h"

#include <gtest/gtest.h>

TEST(Handling, CarsStandStillAndSpeedUpAsTheyShould)
{
    constexpr float kSecondsTo100[TEST_CARS] = {8.0f, 5.0f, 4.0f, 4.4f, 7.4f};
    const TestDatabase database;
    TestGround ground;
    for (int i = 0; i < TEST_CARS; ++i)
    {
        TestDriver driver(ground, TestCar(i));
        SCOPED_TRACE(driver.car->params.name);
        const float height = driver.car->body.Position().y;
        driver.Run(1);
        EXPECT_NEAR(driver.car->body.Position().y, height, 0.002f);
        EXPECT_LT(driver.Speed(), 0.01f);

        driver.keys.gas = true;
        float seconds = 0.0f;
        for (; driver.SpeedAhead() * 3.6f < 100.0f && seconds < 20.0f; seconds += 0.01f)
            driver.Step();
        EXPECT_NEAR(seconds, kSecondsTo100[i], 0.1f * kSecondsTo100[i]);
    }
}
