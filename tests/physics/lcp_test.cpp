#include "physics/lcp.h"

#include "physics/random.h"

#include <gtest/gtest.h>

#include <limits>

// The result must satisfy the definition of the problem; only one does.
TEST(Lcp, EveryRowIsFreeOrHeldByItsBound)
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    Random random(1);
    int held = 0;
    for (int run = 0; run < 3000; ++run)
    {
        LcpProblem problem;
        const int n = problem.rows = 1 + random.Below(kMaxLcpRows);
        problem.unbounded = random.Below(n + 1);
        float j[kMaxLcpRows][kMaxLcpRows];
        for (int i = 0; i < n; ++i)
        {
            for (int k = 0; k < n; ++k)
                j[i][k] = random.Between(-1.0f, 1.0f);
            problem.b[i] = random.Between(-10.0f, 10.0f);
            problem.lo[i] = random.Chance(0.5f) ? 0.0f : random.Between(-5.0f, 0.0f);
            problem.hi[i] = random.Chance(0.5f) ? infinity : random.Between(0.0f, 5.0f);
            problem.findex[i] = -1;
            if (i < problem.unbounded)
            {
                problem.lo[i] = -infinity;
                problem.hi[i] = infinity;
            }
        }
        for (int i = 0; i < n; ++i)
            for (int k = 0; k < n; ++k)
            {
                problem.a[i][k] = i == k ? 0.1f : 0.0f;
                for (int l = 0; l < n; ++l)
                    problem.a[i][k] += j[i][l] * j[k][l];
            }

        float x[kMaxLcpRows];
        DantzigLcp(problem, x);
        for (int i = 0; i < n; ++i)
        {
            float w = -problem.b[i];
            for (int k = 0; k < n; ++k)
                w += problem.a[i][k] * x[k];
            ASSERT_GE(x[i], problem.lo[i]) << run;
            ASSERT_LE(x[i], problem.hi[i]) << run;
            const bool mayRise = x[i]<problem.hi[i], mayFall = x[i]> problem.lo[i];
            ASSERT_TRUE(w > -0.01f || !mayRise) << run << ", row " << i << ": w " << w;
            ASSERT_TRUE(w < 0.01f || !mayFall) << run << ", row " << i << ": w " << w;
            held += !mayRise || !mayFall;
        }
    }
    EXPECT_GT(held, 1000);
}

TEST(Lcp, FrictionIsBoundedByTheNormalForce)
{
    // A weight on a slope too steep for it: the normal row alone gives 8, so friction holds 0.5 times that.
    for (const float normal : {8.0f, -8.0f})
    {
        LcpProblem problem{3,
                           0,
                           {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                           {normal, 10, -1},
                           {0, -0.5f, -0.5f},
                           {std::numeric_limits<float>::infinity(), 0.5f, 0.5f},
                           {-1, 0, 0}};
        float x[kMaxLcpRows];
        DantzigLcp(problem, x);
        const bool touches = normal > 0.0f;
        EXPECT_FLOAT_EQ(x[0], touches ? 8.0f : 0.0f);
        EXPECT_FLOAT_EQ(x[1], touches ? 4.0f : 0.0f);
        EXPECT_FLOAT_EQ(x[2], touches ? -1.0f : 0.0f);
    }
}
