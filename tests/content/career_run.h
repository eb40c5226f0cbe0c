#pragma once

#include "platform/virtual_keys.h"
#include "support/game_world.h"
#include "support/key_driver.h"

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
