#pragma once

#include "ui/item_menu.h"

#include <memory>
#include <string>

class HelpBar;
class MenuFade;
class MenuScenes;
class ScriptEventInterface;

// The menu that is shown, and the way to the next one: the old one leaves, the new one takes its place
// when its car has come, and shows its row when its background has. Meanwhile nobody hears keys.
class MenuSwitch
{
public:
    // What menus share.
    struct Stage
    {
        MenuScenes& scenes;
        HelpBar& help;
        MenuFade& fade;
        ScriptEventInterface& scriptEvents; // timers end with their menu
    };
    explicit MenuSwitch(const Stage& stage) : stage_(stage) {}

    // A table of the scripts. Nothing happens without one, or while another is on its way.
    void Enter(const std::string& table);
    void Update(uint32_t ms);
    // No other menu comes any more.
    void Stop();

    ItemMenu* Current() const { return current_.get(); } // null before the first
    // The one that a script means: while menus change already the next.
    ItemMenu* Coming() const { return next_ ? next_.get() : current_.get(); }
    bool IsRunning() const { return phase_ != STANDING; }
    // The next one is there, and the old one still leaves.
    bool IsMaking() const { return next_ != nullptr; }

    bool ignoresCar = false; // the next menu need not wait for it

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
