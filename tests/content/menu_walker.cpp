#include "content/menu_walker.h"

#include "app/script_event_interface.h"
#include "game/game_flow_events.h"
#include "platform/virtual_keys.h"
#include "support/fatal.h"
#include "support/key_driver.h"

using enum platform::VirtualKey;

namespace
{
constexpr int kFrameMs = 40;
constexpr int kLongestSilence = 2000; // ms

constexpr std::pair<int, const char*> kMenuKeys[] = {
    {KEY_UP, "up"},        {KEY_DOWN, "down"},     {KEY_LEFT, "left"},     {KEY_RIGHT, "right"},
    {KEY_RETURN, "Enter"}, {KEY_ESCAPE, "Escape"}, {KEY_DELETE, "Delete"},
};
} // namespace

MenuWalker::MenuWalker(GameWorld& world, unsigned seed, Races races)
    : world_(world), random_(seed), races_(races)
{
    ScriptEventInterface::onFailure = [this](const char* message) { Report(message); };
    GetEventManager()->AddListener(OnMenu, EVENTTYPE_MENU, this);
    if (races_ == BEGIN)
        return;
    GetEventManager()->RemoveListener(GameFlowEvents::OnEvent);
    GetEventManager()->AddListener(HoldBack, GameFlowEvents::kCategories, this);
}

MenuWalker::~MenuWalker()
{
    ScriptEventInterface::onFailure = nullptr;
    GetEventManager()->RemoveListener(OnMenu);
    if (races_ == BEGIN)
        return;
    GetEventManager()->RemoveListener(HoldBack);
    GetEventManager()->AddListener(GameFlowEvents::OnEvent, GameFlowEvents::kCategories, world_.flow);
}

void MenuWalker::OnMenu(const GameEvent* event, void* self)
{
    MenuWalker& walker = *static_cast<MenuWalker*>(self);
    if (event->id == EVENT_MENU_MENUENTERED)
        walker.visited_.insert(walker.menu_ = event->text);
}

void MenuWalker::HoldBack(const GameEvent* event, void* self)
{
    MenuWalker& walker = *static_cast<MenuWalker*>(self);
    if (event->id != EVENT_RACE_BEGIN && event->id != EVENT_QUIT)
        return GameFlowEvents::OnEvent(event, walker.world_.flow);
    walker.isWanted_ = true;
}

void MenuWalker::Report(const std::string& fault)
{
    if (!fault_.empty())
        return;
    fault_ = fault + "\nin " + menu_ + ", after";
    for (const std::string& key : keys_)
        fault_ += " " + key;
}

bool MenuWalker::Is(const char* expression)
{
    return world_.Evaluate(expression) == "true";
}

void MenuWalker::RunPass()
{
    GameWorld::timeNs += (kFrameMs - 10) * 1'000'000;
    if (const std::string message = FatalMessageOf([this] { world_.RunPass(); }); !message.empty())
        return Report(message);
    if (!IsInMenus() || races_ == BEGIN)
        return;
    deafMs_ = Is("GUI:IsMenuAnimating()") ? deafMs_ + kFrameMs : 0;
    if (deafMs_ > kLongestSilence)
        Report("The menus do not respond");
}

void MenuWalker::Wait(int ms)
{
    for (; ms > 0 && fault_.empty() && !isWanted_ && IsInMenus(); ms -= kFrameMs)
        RunPass();
}

void MenuWalker::Tap(int key)
{
    const auto known = std::ranges::find(kMenuKeys, key, &std::pair<int, const char*>::first);
    keys_.push_back(known != std::end(kMenuKeys) ? known->second : std::string(1, static_cast<char>(key)));
    TapKey(key);
}

void MenuWalker::PressPad()
{
    auto& inputs = world_.pads[0]->state.menu;
    const auto input = static_cast<size_t>(Below(platform::MENU_INPUTS));
    keys_.push_back("pad" + std::to_string(input));
    inputs[input] = true;
    Wait(kFrameMs);
    inputs[input] = false;
}

void MenuWalker::Press()
{
    if (Below(8) == 0 && !world_.pads.empty())
        PressPad();
    else if (Below(10) == 0)
        Tap('A' + Below(26));
    else // mostly arrows, and seldom back
        Tap(kMenuKeys[Below(20) == 0 ? 5 : Below(20) == 0 ? 6 : Below(5)].first);
    // Some keys come quickly, but now and then the player stops to look, or forgets the game.
    Wait(Below(1000) == 0 ? 70'000 : Below(5) == 0 ? 1500 : Below(400));
    if (!std::exchange(isWanted_, false) || !fault_.empty())
        return;
    keys_.push_back("(race)");
    GameWorld::Execute("Career.ChooseCup()"); // as the menus do after a race
    GameWorld::Post({.id = EVENT_MENU_ENTERMENU, .text = "Home"});
    Wait(1500);
}

bool MenuWalker::GoHome()
{
    constexpr int kDeepest = 12;
    for (int key = 0; key < kDeepest && fault_.empty(); ++key)
    {
        Wait(1500);
        if (menu_ == "Home" && !Is("GUI:IsConfirmationDialogActive()"))
        {
            keys_.clear();
            return true;
        }
        Tap(KEY_ESCAPE);
    }
    Report("Escape does not lead home");
    return false;
}
