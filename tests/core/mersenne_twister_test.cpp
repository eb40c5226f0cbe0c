/*
 * Checks the random generator against fixed reference values and checks the statistics of its
 * Gaussian draws. Both tests also seed again and expect the sequence to restart.
 */
#include "core/mersenne_twister.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>

TEST(MersenneTwister, DrawsThePublishedSequence)
{
    constexpr uint32_t kFirst = 3499211612, kTenThousandth = 4123659995;
    MersenneTwister random;
    EXPECT_EQ(random.Draw(), kFirst);
    // One value is drawn before the loop and one after it, so the loop discards draws 2 to 9999.
    for (int i = 2; i < 10000; ++i)
        random.Draw();
    EXPECT_EQ(random.Draw(), kTenThousandth);
    random.Seed(5489); // the default
    EXPECT_EQ(random.Draw(), kFirst);
}

TEST(MersenneTwister, GaussianFollowsMeanAndSigmaAndRepeatsAfterSeeding)
{
    MersenneTwister random;
    random.Seed(1);
    const float first = random.Gaussian(0.0f, 1.0f); // keeps a second value for the next call
    // Seeding has to drop the kept second value as well, or the next call would return that
    // instead of first.
    random.Seed(1);
    EXPECT_EQ(random.Gaussian(0.0f, 1.0f), first);

    double sum = 0.0, squares = 0.0;
    const int count = 100000;
    for (int i = 0; i < count; ++i)
    {
        const double value = random.Gaussian(5.0f, 2.0f);
        sum += value;
        squares += value * value;
    }
    const double mean = sum / count;
    EXPECT_NEAR(mean, 5.0, 0.03);
    EXPECT_NEAR(std::sqrt(squares / count - mean * mean), 2.0, 0.03);
}
