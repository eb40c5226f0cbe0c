/*
 * Checks that a spline meets its control points, converts between parameter and arc length in both
 * directions, and finds the point nearest to a moving place. In the tracking test each result is
 * the starting guess of the next search, so the steps depend on their order.
 */
#include "camera/catmull_rom_spline.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(CatmullRomSpline, RunsThroughItsPoints)
{
    const CatmullRomSpline two({{0, 0, 0}, {4, 2, 0}}), three({{0, 0, 0}, {1, 5, 0}, {2, 0, 0}});
    EXPECT_EQ(two.Evaluate(0.5f), (Vector3{2, 1, 0}));
    // With two segments, 0.5 lands on the middle point, and a parameter over 1 is held at the
    // last.
    EXPECT_EQ(three.Evaluate(0.5f), (Vector3{1, 5, 0}));
    EXPECT_EQ(three.Evaluate(1.0f), (Vector3{2, 0, 0}));
    EXPECT_EQ(three.Evaluate(1.7f), (Vector3{2, 0, 0})) << "it ends there";
    EXPECT_EQ(CatmullRomSpline({{7, 8, 9}}).Evaluate(0.3f), (Vector3{7, 8, 9}));
}

TEST(CatmullRomSpline, IsMeasuredInMetres)
{
    // A quarter circle with a radius of 100 m, in segments of different lengths.
    std::vector<Vector3> points;
    for (float angle : {0.0f, 0.1f, 0.3f, 0.7f, 1.0f, 1.4f, 1.57f})
        points.push_back({100 * std::sin(angle), 0, 100 * std::cos(angle)});
    const CatmullRomSpline path(points);
    // Arc length is radius times angle: 100 m * 1.57 = 157 m.
    EXPECT_NEAR(path.ArcLengthAt(1.0f), 157.0f, 0.5f);
    EXPECT_FLOAT_EQ(path.ParameterAtArcLength(0.0f), 0.0f);
    EXPECT_FLOAT_EQ(path.ParameterAtArcLength(500.0f), 1.0f);
    for (float parameter = 0.0f; parameter <= 1.0f; parameter += 0.05f)
    {
        const float metres = path.ArcLengthAt(parameter);
        EXPECT_NEAR(path.ParameterAtArcLength(metres), parameter, 1e-3f);
        const Vector3 place = path.Evaluate(parameter);
        // x holds the sine and z the cosine, so atan2 gives back the angle at this place.
        EXPECT_NEAR(metres, 100 * std::atan2(place.x, place.z), 0.6f);
    }
}

TEST(CatmullRomSpline2D, TracksAPointThatMovesAlongIt)
{
    const CatmullRomSpline2D path({{0, 9, 0}, {40, 3, 10}, {60, 0, 50}, {30, 7, 80}, {-20, 0, 90}});
    float found = 0.0f;
    for (float driven = 0.0f; driven < 1.0f; driven += 0.002f)
    {
        const Vector3 place = path.Evaluate(driven);
        // The query hangs 5 m above the path, yet the result must lie within 5 cm of the place
        // below it, so height may not count.
        found = path.NearestParameter(place + Vector3{0, 5, 0}, found);
        ASSERT_LT(Length(path.Evaluate(found) - place), 0.05f) << driven;
    }
    // After a reset to the start, it takes a few steps to find the car again.
    for (int i = 0; i < 8; ++i)
        found = path.NearestParameter({0, 0, 0}, found);
    EXPECT_LT(found, 0.001f);
    EXPECT_FLOAT_EQ(path.NearestParameter({-100, 0, 100}, 0.9f), 1.0f) << "beyond the end";
}
