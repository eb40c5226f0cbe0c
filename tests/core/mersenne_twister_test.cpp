#include "core/mersenne_twister.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

TEST(MersenneTwister, DrawsThePublishedSequence)
{
    MersenneTwister unseeded;
    EXPECT_EQ(unseeded.Draw(), 3499211612u);

    MersenneTwister ours;
    for (uint32_t seed : {0u, 5489u, 20260501u})
    {
        std::mt19937 reference(seed);
        ours.Seed(seed);
        for (int i = 0; i < 2000; ++i)
            ASSERT_EQ(ours.Draw(), reference()) << "draw " << i << " of seed " << seed;
    }
}

TEST(MersenneTwister, GaussianFollowsMeanAndSigmaAndRepeatsAfterSeeding)
{
    MersenneTwister random;
    random.Seed(1);
    const float first = random.Gaussian(0.0f, 1.0f); // keeps a second value for the next call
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
