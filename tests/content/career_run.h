#pragma once

#include "platform/virtual_keys.h"
#include "support/game_world.h"
#include "support/key_driver.h"

// Keeps saves from one evening to the next.
struct Saves
{
    Saves() { std::filesystem::create_directory(folder); }
    ~Saves() { std::filesystem::remove_all(folder); }
    void Keep() const
    {
        std::filesystem::remove_all(folder);
        std::filesystem::copy("Savegame", folder, std::filesystem::copy_options::recursive);
    }
    const std::filesystem::path folder = std::filesystem::absolute("kept_saves");
};

// Waits for the menu and the messages it opens with.
inline void WaitForNews(GameWorld& world)
{
    world.WaitForMenu();
    for (int pass = 0; pass < 30; ++pass)
        world.RunPass();
}

// Presses Enter, and waits for the result.
inline void Confirm(GameWorld& world)
{
    TapKey(platform::VirtualKey::KEY_RETURN);
    WaitForNews(world);
}

// From a finished race to the sheet where it was started, through prizes and the first-time messages.
inline void BackToNextRace(GameWorld& world)
{
    world.BackToMenus();
    WaitForNews(world);
    while (world.Evaluate("Prize.Pages[1] ~= nil or GUI:IsMessageBoxActive()") == "true")
        Confirm(world);
}
