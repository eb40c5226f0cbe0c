#include "platform/virtual_keys.h"
#include "support/device.h"
#include "support/game_world.h"
#include "support/key_driver.h"

#include <gtest/gtest.h>

#include <cstdlib>

using enum platform::VirtualKey;

namespace
{
class NervousPlayer : public testing::Test
{
protected:
    NervousPlayer()
    {
        device_.LoadShaders();
        device_.FillImages(false);
        world_.emplace(GameWorld::WHOLE);
        world_->flow->profile.block.money = 0; // otherwise an upgrade is selected first, not the car
        for (const int car : {0, 5, 6})
            Cars().SetCarPurchased(car, true);
    }

    Garage& Cars() { return world_->flow->profile.garage; }
    void Run(int ms)
    {
        for (; ms > 0; ms -= 10)
            world_->RunPass();
    }
    void Choose(int car, int skin)
    {
        GameWorld::Execute("PlayerProfile:SetActiveCar(" + std::to_string(car) + ") Garage:SetCarSkinIndex(" +
                           std::to_string(car) + ", " + std::to_string(skin) + ")");
    }
    int Number(const std::string& expression) { return std::atoi(world_->Evaluate(expression).c_str()); }

    // Every second pixel of the screen.
    std::vector<uint32_t> Look()
    {
        device_.FillImages(true);
        world_->RunPass();
        std::vector<uint32_t> points;
        for (int y = 0; y < kHeight; y += 2)
            for (int x = 0; x < kWidth; x += 2)
                points.push_back(device_.Pixel(x, y));
        device_.FillImages(false);
        return points;
    }
    std::vector<uint32_t> LookCalmlyAt(int car, int skin)
    {
        world_->Menu("Home"); // a screen without a car
        Run(1000);
        Choose(car, skin);
        world_->Menu("Workshop");
        Run(3000);
        return Look();
    }

    static constexpr int kWidth = 160, kHeight = 90;
    TestDevice device_{kWidth, kHeight};
    std::optional<GameWorld> world_;
};

// Averaged over the three channels.
double Difference(const std::vector<uint32_t>& a, const std::vector<uint32_t>& b)
{
    int sum = 0;
    for (size_t i = 0; i < a.size(); ++i)
        for (const int shift : {0, 8, 16})
            sum += std::abs(static_cast<int>(a[i] >> shift & 0xFF) - static_cast<int>(b[i] >> shift & 0xFF));
    return static_cast<double>(sum) / static_cast<double>(a.size());
}
} // namespace

// Through cars and paints, out and in again, ten keys a second for a minute.
TEST_F(NervousPlayer, EndsUpSeeingTheSelection)
{
    // Screenshots can only be compared while no car turns.
    GameWorld::Execute(R"(
        local show = Workshop.ShowCar
        Workshop.ShowCar = function(sheet) show(sheet) GUI:SetCarRotate(0) end)");
    Choose(0, 1);
    world_->Menu("Workshop");
    for (int key = 0; key < 600; ++key)
    {
        if (key % 40 == 20)
            TapKey(KEY_ESCAPE);
        else if (key % 40 == 23)
            world_->Menu("Workshop");
        else if (key % 10 == 5)
            TapKey(key % 20 == 5 ? KEY_DOWN : KEY_UP); // from the car to its paint, and back
        else
            TapKey(key % 7 == 0 ? KEY_LEFT : KEY_RIGHT);
        Run(100);
    }
    Run(3000);
    const std::vector<uint32_t> seen = Look();
    const int car = Number("PlayerProfile:GetActiveCar()"),
              skin = Number("CarSkin(PlayerProfile:GetActiveCar())");

    EXPECT_LT(Difference(seen, LookCalmlyAt(car, skin)), 0.5);
    EXPECT_GT(Difference(seen, LookCalmlyAt(car, skin % 5 + 1)), 2.0);
    EXPECT_GT(Difference(seen, LookCalmlyAt(car == 0 ? 5 : 0, skin)), 2.0);
}
