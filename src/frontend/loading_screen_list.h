#pragma once

#include "frontend/loading_screen_def.h"

#include <array>
#include <string>
#include <vector>

// All loading screens. Those of a kind take turns, in an order that is drawn anew each time.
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
    // The next one of the group; with a level only one that is meant for it or for any.
    LoadingScreenDef& Pick(Group group, int level = kAnyLevel);
    // A picture of its own for a level; "" without one.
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
