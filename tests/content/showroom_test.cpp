#include "app/event_manager.h"
#include "career/car_database.h"
#include "career/garage.h"
#include "core/input_manager.h"
#include "frontend/menu_background.h"
#include "frontend/showroom.h"
#include "render/texture_manager.h"
#include "support/database.h"
#include "support/device.h"
#include "support/mounted_archive.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace
{
struct Screen
{
    const char* name;
    int width, height;
};

// A menu with nothing but its background and its car, in passes of 10 ms.
class ShowroomWorld
{
public:
    explicit ShowroomWorld(int width = 64, int height = 48, int samples = 0) : device_(width, height, samples)
    {
        device_.LoadShaders();
        device_->SetAspect(static_cast<float>(width), static_cast<float>(height));
        AcquireTextureManager();
        AcquireEventManager();
        AcquireInputManager();
        GetInputManager()->Init(std::vector<std::unique_ptr<platform::GameDevice>>());
        AcquireCarDatabase(garage_);
        showroom.emplace();
        GetEventManager()->AddListener(
            [](const GameEvent* event, void* world)
            { static_cast<ShowroomWorld*>(world)->arrivals += event->id == EVENT_MENU_MENUCAR_LOADED; },
            EVENTTYPE_MENU, this);
    }
    ~ShowroomWorld()
    {
        showroom.reset();
        ReleaseCarDatabase();
        ReleaseInputManager();
        ReleaseEventManager();
        ReleaseTextureManager();
    }

    void Pass(int ms)
    {
        for (; ms > 0; ms -= 10)
        {
            background.Update(10);
            showroom->Update(10);
            GetEventManager()->Dispatch(10);
        }
    }
    // A file that is not in the system's cache takes a while.
    template <typename Condition> void PassUntil(Condition isDone)
    {
        for (int passes = 0; passes < 1000 && !isDone(); ++passes)
            Pass(10);
    }
    void PassUntilArrival()
    {
        const int before = arrivals;
        PassUntil([&] { return arrivals > before; });
    }
    // Waits until the next car is in full view.
    void Show(int car, int skin = 1)
    {
        showroom->LoadCar(car, skin);
        PassUntilArrival();
        Pass(510);
    }
    void Draw()
    {
        device_->BeginScene(0);
        device_->Clear(0, 1.0f, CLEAR_COLOUR);
        device_->SetRenderOption(RO_CULL, CULL_NONE);
        device_->SetRenderOption(RO_ZWRITE, 0);
        device_->SetRenderOption(RO_ZFUNC, ZFUNC_ALWAYS);
        background.Draw();
        showroom->Render();
        if (showroom->Cover() > 0)
            background.DrawOver(showroom->Cover());
        device_->EndScene();
    }
    std::vector<uint32_t> Picture()
    {
        Draw();
        return device_->ReadBackBuffer();
    }
    void Save(const std::string& name)
    {
        Draw();
        device_.SavePng("pictures/" + name + ".png");
    }

    MenuBackground background;
    std::optional<Showroom> showroom;
    int arrivals = 0;

private:
    const MountedArchive archive_;
    const TestDatabase database_{TestDatabase::FromArchive()};
    TestDevice device_;
    Garage garage_;
};
} // namespace

// Large images are stored uncompressed in the archive, those of the tracks are compressed.
TEST(MenuBackgrounds, LoadCompressedOrNot)
{
    ShowroomWorld menu;
    std::vector<uint32_t> last;
    for (const char* name : {"title", "place_Forest1A", "garage", "stunt_14", "stunt_1"})
    {
        menu.background.ShowPicture(std::string("data/menu/backgrounds/") + name + ".tga");
        menu.PassUntil([&] { return menu.background.IsSettled() && menu.background.Brightness() == 1.0f; });
        const std::vector<uint32_t> picture = menu.Picture();
        EXPECT_NE(picture, last) << name;
        last = picture;
    }
}

// To look at: every car on both screen shapes.
TEST(Showroom, ShowsEveryCar)
{
    for (const Screen& screen : {Screen{"4x3", 960, 720}, Screen{"16x9", 1280, 720}})
    {
        ShowroomWorld menu(screen.width, screen.height, 4);
        menu.background.ShowPicture("data/menu/backgrounds/garage.tga");
        menu.showroom->SetPose(POSE_CARSHOP);
        for (int car = 1; MenuCarLoader::HasCar(car); ++car)
        {
            menu.Show(car, car % 5 + 1);
            menu.Save("showroom_" + std::string(screen.name) + "_" + std::to_string(car));
        }
    }
}

TEST(Showroom, SwapsCarsBehindTheBackground)
{
    ShowroomWorld menu;
    Showroom& showroom = *menu.showroom;
    menu.background.ShowPicture("data/menu/backgrounds/options.tga");
    menu.PassUntil([&] { return menu.background.Brightness() == 1.0f; });
    const std::vector<uint32_t> empty = menu.Picture();
    showroom.LoadCar(99, 1);
    EXPECT_FALSE(showroom.IsCarComing()) << "there is no such car";

    showroom.LoadCar(1, 1);
    EXPECT_TRUE(showroom.IsCarComing());
    menu.PassUntilArrival();
    EXPECT_EQ(menu.arrivals, 1);
    EXPECT_FALSE(showroom.IsCarComing());
    EXPECT_EQ(menu.Picture(), empty) << "still covered";
    menu.Pass(510);
    const std::vector<uint32_t> pebble = menu.Picture();
    EXPECT_NE(pebble, empty);

    // As when another menu shows the same car.
    showroom.LoadCar(1, 1);
    EXPECT_EQ(showroom.Cover(), 0.0f);
    menu.Pass(10);
    EXPECT_EQ(menu.arrivals, 2);
    EXPECT_EQ(menu.Picture(), pebble);

    showroom.LoadSkin(2);
    menu.PassUntil([&] { return menu.Picture() != pebble; });
    EXPECT_NE(menu.Picture(), pebble);
    showroom.LoadSkin(1);
    menu.Pass(10);
    EXPECT_EQ(menu.Picture(), pebble);

    // Moving on does not wait for the car that is arriving, and reverses the fade.
    showroom.LoadCar(2, 1);
    menu.PassUntilArrival();
    menu.Pass(200 + 100);
    const float cover = showroom.Cover();
    EXPECT_GT(cover, 0.5f);
    showroom.LoadCar(3, 1);
    EXPECT_FLOAT_EQ(showroom.Cover(), cover);
    menu.Pass(200);
    menu.Show(1);
    EXPECT_EQ(menu.Picture(), pebble);

    showroom.HideCar();
    menu.Pass(150);
    EXPECT_NEAR(showroom.Cover(), 0.5f, 0.01f);
    menu.Pass(160);
    EXPECT_EQ(menu.Picture(), empty);
    EXPECT_FALSE(showroom.IsCarComing());
}

TEST(Showroom, TurnsItsCarSlowly)
{
    ShowroomWorld menu;
    menu.Show(4);
    const std::vector<uint32_t> still = menu.Picture();
    menu.Pass(1000);
    EXPECT_EQ(menu.Picture(), still);
    menu.showroom->turns = true;
    menu.Pass(1000);
    EXPECT_NE(menu.Picture(), still);
    menu.Pass(59000);
    menu.showroom->turns = false;
    size_t changed = 0;
    const std::vector<uint32_t> after = menu.Picture();
    for (size_t i = 0; i < still.size(); ++i)
        changed += still[i] != after[i];
    EXPECT_LT(changed, still.size() / 50) << "a minute per turn";
}

TEST(Showroom, HasRoomForEveryCarToTurn)
{
    for (const Screen& screen : {Screen{"4x3", 320, 240}, Screen{"16x9", 426, 240}})
    {
        ShowroomWorld menu(screen.width, screen.height);
        menu.showroom->SetPose(POSE_CARSHOP);
        menu.showroom->turns = true;
        const std::vector<uint32_t> empty = menu.Picture();
        for (int car = 1; MenuCarLoader::HasCar(car); ++car)
        {
            menu.Show(car);
            int rightmost = 0;
            for (int seconds = 0; seconds < 60; seconds += 3)
            {
                const std::vector<uint32_t> picture = menu.Picture();
                for (size_t i = 0; i < picture.size(); ++i)
                    if (picture[i] != empty[i])
                        rightmost = std::max(rightmost, static_cast<int>(i) % screen.width);
                menu.Pass(3000);
            }
            EXPECT_GT(rightmost, screen.width / 2) << screen.name << ", car " << car;
            EXPECT_LT(rightmost, screen.width - 1) << screen.name << ", car " << car;
        }
    }
}
