#include "content/career_run.h"
#include "frontend/avi_player.h"
#include "support/counting_device.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

using enum platform::VirtualKey;

// A career from the first race to the last final, by a player who only reads the menus and presses keys.
// Races end with the places they are given.
namespace
{
class CareerPlayer
{
public:
    explicit CareerPlayer(const GameWorldExtras& extras) : world_(GameWorld::WHOLE, extras)
    {
        GetEventManager()->AddListener(OnMenu, EVENTTYPE_MENU, this);
        WaitForNews(world_);
        Press({KEY_RETURN}); // the career is already selected
    }
    ~CareerPlayer() { GetEventManager()->RemoveListener(OnMenu); }

    void Race(int place)
    {
        ASSERT_EQ(menu_, "NextRace");
        // The map also offers cups that the player has no car for.
        for (int cups = 0; cups < 10 && Is("NextRace.rows[1].IsOff == true"); ++cups)
        {
            Choose("CUPS");
            Press({KEY_LEFT});
        }
        Choose("START");
        TapKey(KEY_RETURN);
        world_.RunUntil(GameFlow::STATE_RACE);
        ASSERT_EQ(world_.flow->GetState(), GameFlow::STATE_RACE);
        world_.FinishRace(place);
        world_.BackToMenus();
        WaitForNews(world_);
        ReadNews();
    }

    // Between two races: buys an upgrade and another paint, or picks another cup on the map.
    void Visit(int number)
    {
        constexpr int kForTheNextCar = 33'000;
        if (number % 3 == 0 && IsMore("PlayerProfile:GetMoney()", kForTheNextCar))
        {
            Choose("GARAGE");
            Press({KEY_RETURN});
            if (menu_ != "Workshop") // no car for this cup yet
                return;
            if (Is("Workshop.rows[Workshop.Selected].Part ~= nil"))
                Press({KEY_RETURN});
            Choose("PAINT");
            Press({KEY_RIGHT, KEY_ESCAPE});
        }
        else if (number % 5 == 0 && world_.flow->profile.block.activeCup.value == 0)
        {
            Choose("CUPS");
            Press({KEY_RETURN, KEY_RIGHT, KEY_RETURN});
            if (menu_ == "Cups") // no car for that one
                Press({KEY_ESCAPE});
        }
        EXPECT_EQ(menu_, "NextRace");
    }

    // Leaves the game through the menu; only what is on the disk by then is kept.
    Bytes Leave(const std::filesystem::path& saves)
    {
        Press({KEY_ESCAPE, KEY_ESCAPE, KEY_RETURN});
        world_.RunUntil(GameFlow::STATE_NONE);
        std::filesystem::remove_all(saves);
        std::filesystem::copy("Savegame", saves, std::filesystem::copy_options::recursive);
        return Career();
    }

    // Everything that a save holds of it.
    Bytes Career()
    {
        Bytes bytes(world_.flow->profile.PayloadSize());
        world_.flow->profile.Write(bytes);
        return bytes;
    }
    bool HasSeen(const std::string& menu) const { return seen_.contains(menu); }
    int CountBoxes() const { return boxes_; }

private:
    static void OnMenu(const GameEvent* event, void* player)
    {
        CareerPlayer& self = *static_cast<CareerPlayer*>(player);
        if (event->id == EVENT_MENU_MENUENTERED)
            ++self.seen_[self.menu_ = event->text];
    }

    void Press(std::initializer_list<int> keys)
    {
        for (const int key : keys)
        {
            TapKey(key);
            for (int pass = 0; pass < 35 && world_.flow->GetState() == GameFlow::STATE_FRONT_END; ++pass)
                world_.RunPass();
            while (world_.flow->GetState() == GameFlow::STATE_FRONT_END && Is("GUI:IsMenuAnimating()"))
                world_.RunPass();
        }
    }
    // Moves to the row that starts with this word.
    void Choose(const std::string& phrase)
    {
        const std::string row = menu_ + ".rows[" + menu_ + ".Selected].Label == PHRASE_" + phrase;
        for (const int key : {KEY_UP, KEY_DOWN})
            for (int rows = 0; rows < 12 && !Is(row); ++rows)
                Press({key});
        EXPECT_TRUE(Is(row)) << phrase << " in " << menu_;
    }
    // Prizes, messages and credits, until the next race is on the screen.
    void ReadNews()
    {
        for (int pages = 0; pages < 10 && (menu_ != "NextRace" || Is("GUI:IsMessageBoxActive()")); ++pages)
        {
            boxes_ += Is("GUI:IsMessageBoxActive()");
            Press({KEY_RETURN});
            WaitForNews(world_);
        }
    }
    bool Is(const std::string& expression) { return world_.Evaluate(expression) == "true"; }
    bool IsMore(const std::string& expression, int than)
    {
        return Is(expression + " > " + std::to_string(than));
    }

    CountingDevice device_;
    GameWorld world_;
    std::string menu_; // entered last
    std::map<std::string, int> seen_;
    int boxes_ = 0;
};
} // namespace

TEST(PlayedCareer, LeadsFromTheFirstRaceToTheLastFinal)
{
    AviPlayer::SetReady(true);
    const std::filesystem::path saves = std::filesystem::absolute("played_career");
    std::filesystem::remove_all(saves);
    std::filesystem::create_directory(saves);
    constexpr int kMostRaces = 100, kRacesOfAnEvening = 8;
    int races = 0, boxes = 0;
    bool isOver = false;
    Bytes career;
    while (!isOver && races < kMostRaces && !testing::Test::HasFailure())
    {
        CareerPlayer player({.saves = saves});
        EXPECT_TRUE(races == 0 || player.Career() == career) << "is unchanged after " << races << " races";
        for (int i = 0; i < kRacesOfAnEvening && !isOver && !testing::Test::HasFailure(); ++i)
        {
            player.Race(++races % 3 + 1);
            player.Visit(races);
            isOver = player.HasSeen("Credits");
        }
        boxes += player.CountBoxes();
        career = player.Leave(saves);
    }
    EXPECT_TRUE(isOver) << races << " races";
    EXPECT_EQ(boxes, 3);
    std::filesystem::remove_all(saves);
    AviPlayer::SetReady(false);
}
