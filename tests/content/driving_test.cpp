#include "core/file.h"
#include "film_strip.h"
#include "render/texture_manager.h"
#include "support/test_drive.h"

#include <gtest/gtest.h>

#include <filesystem>

// What is seen of a car that drives.
TEST(Driving, LeansSteersAndSlides)
{
    const std::string archive = std::filesystem::absolute("../demo.kfs");
    const TestDatabase database;
    AcquireTextureManager();
    {
        FilmStrip strip(5, 640, 480);
        KCORE::File::UseKFS(archive.c_str());
        TestGround ground;
        TestDriver driver(ground, MARLIN, false, TestDriver::FILES);
        const auto take = [&](const Vector3& from)
        {
            const Matrix4& pose = driver.car->body.pose;
            SceneNode* const nodes[] = {&driver.car->model.root, &driver.car->driver.Node()};
            strip.Take(nodes, TransformPoint(from, pose), pose.Translation());
        };
        driver.Run(0.5f);
        take({2.6f, 0.6f, 3.4f});
        driver.keys.gas = true;
        while (driver.SpeedAhead() < 22.0f)
            driver.Step();
        driver.keys = {.right = true};
        driver.Run(0.5f);
        take({-1.5f, 0.3f, 4.2f});
        driver.keys.handbrake = true;
        driver.Run(0.5f);
        take({0.0f, 1.5f, -5.0f});
        driver.keys = {.gas = true, .left = true};
        driver.Run(0.4f);
        take({2.6f, 0.9f, 3.4f});
        driver.keys = {.brake = true};
        driver.Run(0.5f);
        take({4.4f, 0.0f, 0.0f});
        strip.Save("driving");
        EXPECT_GT(strip.ColoursOfLast(), 1000u);
    }
    ReleaseTextureManager();
    KCORE::File::UseKFS(nullptr);
}
