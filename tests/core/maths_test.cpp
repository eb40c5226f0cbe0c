#include "core/maths.h"

#include <gtest/gtest.h>

TEST(Maths, QuaternionSlerpReachesBothEnds)
{
    const Quaternion start{0, 0, 0, 1};
    for (const Quaternion& end : {Quaternion{0, 0.70710678f, 0, 0.70710678f}, Quaternion{0, 0, 0, -1}, start})
    {
        Quaternion q;
        QuaternionSlerp(q, start, end, 0.0f);
        EXPECT_NEAR(q.w, start.w, 1e-5f);
        QuaternionSlerp(q, start, end, 1.0f);
        EXPECT_NEAR(q.w, end.w, 1e-5f);
        EXPECT_NEAR(q.y, end.y, 1e-5f);
    }
}
