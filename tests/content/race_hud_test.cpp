#include "app/event_ids.h"
#include "app/event_manager.h"
#include "camera/camera_manager.h"
#include "hud/race_hud.h"
#include "hud_scene.h"
#include "race/game_mode.h"
#include "race/race_event.h"
#include "race/race_session.h"
#include "support/counting_device.h"
#include "support/mounted_archive.h"
#include "vehicle/player.h"
#include "world/track_ai.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
// Two players in split screen, without cars: each HUD shows what happens to its own player.
class RaceHudTest : public testing::Test
{
protected:
    RaceHudTest()
    {
        event_.race.mode = GM_SPLITSCREEN;
        event_.level.rules = GR_RACE;
        status_ = event_.MakeStatus();
        status_.phase = PHASE_RACING;
        status_.clock = 1000;
        mode_ = GameMode::Create(event_, results_);
        session_ = std::make_unique<RaceSession>(RaceSession::Parameters(), status_, mode_.get());
        for (int i = 1; i <= 2; ++i)
            session_->AddPlayer(std::make_unique<Player>(i), true);
        session_->SetViewportLayout(2, 640, 480);
        mode_->CreateScores(2, 3, session_->Players());
        hud_ = std::make_unique<RaceHud>(*session_, *mode_, effects_, "data/Tracks/Forest/Forest1/A/");
    }
    ~RaceHudTest() override
    {
        hud_.reset();
        session_.reset();
        mode_.reset();
    }

    void Draw(int ms)
    {
        for (; ms > 0; ms -= 20)
        {
            status_.clock += 20;
            effects_.currentTime += 0.02f;
            hud_->Update();
            device_.quads.clear();
            hud_->Draw();
        }
    }
    // Text between the bars of a viewport, where messages appear.
    bool HasMessage(int view) const
    {
        const float top = 240.0f * static_cast<float>(view) + 10;
        return std::ranges::any_of(
            device_.quads, [&](const auto& quad)
            { return quad[0].x > 150 && quad[2].x < 500 && quad[0].y >= top - 5 && quad[2].y <= top + 80; });
    }
    // Text at the middle of the lower edge, which tells the player what they are waiting for.
    bool Waits(int view) const
    {
        const float bottom = 240.0f * static_cast<float>(view + 1);
        return std::ranges::any_of(device_.quads,
                                   [&](const auto& quad) {
                                       return quad[0].x > 250 && quad[2].x < 390 &&
                                              quad[0].y >= bottom - 70 && quad[2].y <= bottom;
                                   });
    }

    const MountedArchive archive_; // outlives the rest
    CountingDevice device_{640, 480};
    HudData data_;
    struct Managers
    {
        Managers()
        {
            AcquireEventManager();
            AcquireTrackAI();
            AcquireCameraManager();
        }
        ~Managers()
        {
            ReleaseCameraManager();
            ReleaseTrackAI();
            ReleaseEventManager();
        }
    } managers_;
    RaceStatus status_;
    RaceStatusOwner owner_{status_};
    RaceEvent event_;
    PostRace results_;
    std::unique_ptr<GameMode> mode_;
    std::unique_ptr<RaceSession> session_;
    TextEffectList effects_;
    std::unique_ptr<RaceHud> hud_;
};

TEST_F(RaceHudTest, WarnsOnlyThePlayerConcerned)
{
    Draw(400);
    EXPECT_FALSE(HasMessage(0) || HasMessage(1));
    session_->GetPlayer(1)->progress.wrongWay = true;
    Draw(300);
    EXPECT_FALSE(HasMessage(0));
    EXPECT_TRUE(HasMessage(1));
}

TEST_F(RaceHudTest, OnlyPlayersWhoAreOutSeeWhatTheyAreWaitingFor)
{
    session_->GetPlayer(0)->out = Player::WRECKED; // may come back
    Draw(20);
    EXPECT_FALSE(Waits(0) || Waits(1));
    GetEventManager()->SendEvent({.id = EVENT_PLAYER_OUT, .arg = 1});
    Draw(20);
    EXPECT_TRUE(Waits(0));
    EXPECT_FALSE(Waits(1));
}

TEST_F(RaceHudTest, LeavesTheScreenToAMenuEvenIfAFriendHasGone)
{
    session_->GetPlayer(1)->controller = -1;
    session_->ChooseFriends(false);
    session_->SetViewportLayout(1, 640, 480);
    Draw(20);
    EXPECT_FALSE(device_.quads.empty());
    hud_->Find(1)->isShown = false;
    Draw(20);
    EXPECT_TRUE(device_.quads.empty());
}

TEST_F(RaceHudTest, TellsEverybodyAboutAWreck)
{
    session_->GetPlayer(0)->out = Player::WRECKED;
    Draw(20);
    hud_->OnEvent({.id = EVENT_PLAYER_WRECKED, .arg = 1});
    Draw(400);
    EXPECT_TRUE(HasMessage(0));
    EXPECT_TRUE(HasMessage(1));

    // It stays the last message for a wreck until the next start.
    Draw(3000);
    hud_->Find(1)->ShowMessage(u"", u"X");
    Draw(400);
    EXPECT_FALSE(HasMessage(0));
    session_->GetPlayer(0)->out = Player::IN_RACE;
    hud_->Restart();
    hud_->Find(1)->ShowMessage(u"", u"X");
    Draw(400);
    EXPECT_TRUE(HasMessage(0));
}
} // namespace
