#pragma once

#include <vector>

struct GameEvent;
struct MenuRace;

// Who is done, and the moment that his banner stands before a menu may cover it. The last banner of this
// screen's players ends with EVENT_LOCAL_PLAYERS_DONE.
class FinishBanners
{
public:
    explicit FinishBanners(const MenuRace& race) : race_(race) {}
    ~FinishBanners() { Clear(); }
    FinishBanners(const FinishBanners&) = delete;
    FinishBanners& operator=(const FinishBanners&) = delete;

    // False when that was known.
    bool Add(int player);
    void ShowPodium(int player); // which takes longer
    void Clear();

    bool IsOver(int player) const;

private:
    struct Banner
    {
        int player = 0;
        int timer = 0;
    };

    static int OnTimer(const GameEvent* event, void* banners);
    void End(int timer);

    const MenuRace& race_;
    std::vector<Banner> banners_;
    std::vector<int> over_; // players
};
