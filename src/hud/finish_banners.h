#pragma once

#include <vector>

struct GameEvent;
struct MenuRace;

// Tracks who has finished, and gives each finish banner its time on screen before a menu may cover it. After
// the last banner of the local players it sends EVENT_LOCAL_PLAYERS_DONE.
class FinishBanners
{
public:
    explicit FinishBanners(const MenuRace& race) : race_(race) {}
    ~FinishBanners() { Clear(); }
    FinishBanners(const FinishBanners&) = delete;
    FinishBanners& operator=(const FinishBanners&) = delete;

    // False if they had finished already.
    bool Add(int player);
    void ShowPodium(int player); // stays longer
    void Clear();

    bool IsOver(int player) const;

private:
    struct Banner
    {
        int player = 0;
        int timer = 0;
    };

    static void OnTimer(const GameEvent* event, void* banners);
    void End(int timer);

    const MenuRace& race_;
    std::vector<Banner> banners_;
    std::vector<int> over_; // players
};
