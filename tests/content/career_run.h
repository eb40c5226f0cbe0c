#pragma once

#include "platform/virtual_keys.h"
#include "support/game_world.h"
#include "support/key_driver.h"

// The menu is there, and so is what it tells by itself.
inline void WaitForNews(GameWorld& world)
{
    world.WaitForMenu();
    for (int pass = 0; pass < 30; ++pass)
        world.RunPass();
}

// Enter, and what it leads to is there.
inline void Confirm(GameWorld& world)
{
    TapKey(platform::VirtualKey::KEY_RETURN);
    WaitForNews(world);
}

// From a finished race to the sheet where it was begun, past prizes and a new player's boxes.
inline void BackToNextRace(GameWorld& world)
{
    world.BackToMenus();
    WaitForNews(world);
    while (world.Evaluate("Prize.Pages[1] ~= nil or GUI:IsMessageBoxActive()") == "true")
        Confirm(world);
}
