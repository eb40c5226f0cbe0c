#pragma once

#include "ui/item_menu.h"

#include <memory>
#include <string>

class HelpBar;
class MenuFade;
class MenuScenes;
class ScriptEventInterface;

// The current menu, and the transition to the next one: the old menu fades out; the new one replaces it once
// its car has loaded, and shows its row once its background has. No menu gets keys meanwhile.
class MenuSwitch
{
public:
    // Shared by all menus.
    struct Stage
    {
        MenuScenes& scenes;
        HelpBar& help;
        MenuFade& fade;
        ScriptEventInterface& scriptEvents; // timers end with their menu
    };
    explicit MenuSwitch(const Stage& stage) : stage_(stage) {}

    // Takes the name of a script table. Does nothing if there is no such table, or during a transition.
    void Enter(const std::string& table);
    void Update(uint32_t ms);
    // Ends any transition.
    void Stop();

    ItemMenu* Current() const { return current_.get(); } // null before the first one
    // The menu that a script refers to: during a transition, the next one.
    ItemMenu* Coming() const { return next_ ? next_.get() : current_.get(); }
    bool IsRunning() const { return phase_ != STANDING; }
    // The next menu is loaded, and the old one is still fading out.
    bool HasNext() const { return next_ != nullptr; }

    bool ignoresCar = false; // the next menu need not wait for the car

private:
    enum Phase
    {
        STANDING,
        LEAVING,
        WAITING_FOR_CAR,
        WAITING_FOR_BACKGROUND,
        ARRIVING,
    };

    void Advance();
    void Exchange();

    const Stage stage_;
    std::unique_ptr<ItemMenu> current_, next_;
    Phase phase_ = STANDING;
};
