#pragma once

#include "support/game_world.h"

#include <random>
#include <set>
#include <string>
#include <vector>

// Somebody who presses any key in the menus, without looking.
class MenuWalker
{
public:
    // A race that is held back does not start, nor does the game end: the walk goes on from the first screen.
    enum Races
    {
        HELD_BACK,
        BEGIN,
    };
    MenuWalker(GameWorld& world, unsigned seed, Races races = HELD_BACK);
    ~MenuWalker();
    MenuWalker(const MenuWalker&) = delete;
    MenuWalker& operator=(const MenuWalker&) = delete;

    // One key, and a pause before the next.
    void Press();
    // With Escape alone; false if that does not lead there.
    bool GoHome();

    // What went wrong first: a script error, or menus that stopped responding; and the keys before it.
    const std::string& Fault() const { return fault_; }
    const std::set<std::string>& Visited() const { return visited_; }

private:
    static void HoldBack(const GameEvent* event, void* walker);
    static void OnMenu(const GameEvent* event, void* walker);
    bool IsInMenus() const { return world_.flow->GetState() == GameFlow::STATE_FRONT_END; }
    void Tap(int key);
    void PressPad();
    void Wait(int ms);
    void RunPass();
    void Report(const std::string& fault);
    bool Is(const char* expression);
    int Below(int count) { return static_cast<int>(random_() % static_cast<uint32_t>(count)); }

    GameWorld& world_;
    std::mt19937 random_;
    const Races races_;
    std::string menu_; // entered last
    std::set<std::string> visited_;
    std::vector<std::string> keys_; // since the first screen
    int deafMs_ = 0;                // how long the menus have ignored keys
    bool isWanted_ = false;         // a race, or the end of the game
    std::string fault_;
};
