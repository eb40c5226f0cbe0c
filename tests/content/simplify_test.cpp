#include "shapes/simplify.h"

#include "core/maths.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

namespace
{
constexpr int kSide = 11;

struct Sheet
{
    std::vector<LookPoint> corners;
    std::vector<uint16_t> triangles;
};

// A sheet of 1 x 1 m, 10 squares wide.
Sheet MakeSheet(const std::function<float(float)>& heightAt, const std::function<float(float)>& textureAt)
{
    Sheet sheet;
    for (int i = 0; i < kSide * kSide; ++i)
    {
        const float x = i % kSide * 0.1f, z = i / kSide * 0.1f;
        sheet.corners.push_back({x, heightAt(x), z, textureAt(x), z});
        if (i % kSide > 0 && i >= kSide)
            for (const int corner : {i, i - 1, i - kSide, i - 1, i - 1 - kSide, i - kSide})
                sheet.triangles.push_back(static_cast<uint16_t>(corner));
    }
    return sheet;
}

float Area(const Sheet& sheet, const std::vector<uint16_t>& triangles)
{
    const auto at = [&](uint16_t i) {
        return Vector3{sheet.corners[i][0], sheet.corners[i][1], sheet.corners[i][2]};
    };
    float area = 0;
    for (size_t i = 0; i < triangles.size(); i += 3)
        area +=
            Length(Cross(at(triangles[i + 1]) - at(triangles[i]), at(triangles[i + 2]) - at(triangles[i]))) /
            2;
    return area;
}

TEST(Simplify, KeepsFoldsTextureAndBorders)
{
    const auto flat = [](float) { return 0.0f; };
    const auto along = [](float x) { return x; };
    const auto fold = [](float x) { return 0.5f - std::abs(x - 0.5f); };
    struct
    {
        const char* name;
        Sheet sheet;
        size_t triangles;
    } const cases[] = {
        {"flat", MakeSheet(flat, along), 2},
        {"folded", MakeSheet(fold, along), 4},
        {"with a texture that turns back", MakeSheet(flat, fold), 4},
    };
    for (const auto& [name, sheet, triangles] : cases)
    {
        const std::vector<uint16_t> left = Simplify(sheet.corners, sheet.triangles, 0.01f);
        EXPECT_EQ(left.size() / 3, triangles) << name;
        EXPECT_NEAR(Area(sheet, left), Area(sheet, sheet.triangles), 1e-4f) << name;
    }
}

TEST(Simplify, CurvesGetCoarserWithTheError)
{
    const Sheet arch =
        MakeSheet([](float x) { return std::sqrt(1 - (x - 0.5f) * (x - 0.5f)); }, [](float x) { return x; });
    EXPECT_EQ(Simplify(arch.corners, arch.triangles, 0.003f).size() / 3, 10 * 2)
        << "straight from end to end";
    EXPECT_LT(Simplify(arch.corners, arch.triangles, 0.1f).size() / 3, 10 * 2);
}
} // namespace
