#pragma once

#include "frontend/loading_screen_def.h"

#include <array>
#include <string>
#include <vector>

// All loading screens. Those of a group take turns, and are shuffled again after each round.
class LoadingScreenList
{
public:
    static constexpr const char* kFile = "data/scripts/LoadingScreens/LoadingScreenList.ked";
    static constexpr int kAnyLevel = -1;

    enum Group
    {
        GENERIC,
        RACE,
        STUNT,
        DERBY,
        GROUPS,
    };

    void Load(const std::string& path);
    LoadingScreenDef& GetDefault() { return default_; }
    // The next one in the group. With a level, only screens for that level or for any are picked.
    LoadingScreenDef& Pick(Group group, int level = kAnyLevel);
    // The background for this level; "" if it has none.
    std::string GetBackground(int level) const;

private:
    struct Entry
    {
        LoadingScreenDef screen;
        int level = kAnyLevel;
    };
    struct Screens
    {
        std::vector<Entry> entries;
        size_t current = 0;
    };
    struct Background
    {
        std::string picture;
        int level = 0;
    };

    static void Step(Screens& screens);

    LoadingScreenDef default_;
    std::array<Screens, GROUPS> groups_;
    std::vector<Background> backgrounds_;
};
