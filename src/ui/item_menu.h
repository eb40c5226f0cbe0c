#pragma once

#include "script/script_registry_ref.h"
#include "ui/window.h"

#include <memory>
#include <string>
#include <vector>

class ItemButton;
class MenuCaption;

// A menu as a script describes it in a global table: a row of choices, and all windows that its functions
// make. The front end loads the next one while the other is shown.
//
//   Garage = {
//       options = { title = 12, orientation = MENU_VERTICAL, activeitem = 2, position = {0, 351},
//                   padding = {10, 0} },
//       items = { { 21, function() GUI:EnterMenu("Paint") end, picture }, ... },    see item_button.h
//       create, preinit(self)              while it loads
//       init(self)                         when it takes the other's place
//       startshow, starthide(self)         when its row can be seen, and when that goes
//       update(self, now)                  each picture, with the menus' clock as wm.GetTime has it
//       buttonChange(self, from, to, value)    another item is chosen; from is 0 at first
//       buttonPressed(self, key, item)     Del or X
//       moveUp, moveDown, moveLeft, moveRight(self)    what the row has no use for
//       back(self)                         Escape
//       deinit(self)                       when it is taken away
//   }
//
// It must go before the WindowManager does.
class ItemMenu
{
public:
    // Null without such a table.
    static std::unique_ptr<ItemMenu> Load(const std::string& table);
    ~ItemMenu();
    ItemMenu(const ItemMenu&) = delete;
    ItemMenu& operator=(const ItemMenu&) = delete;

    int GetContext() const { return menu_.Number(); } // by which scripts and timers know the menu

    // Takes its place on the screen. Its windows are shown, its row comes with StartShow.
    void Activate();
    // With `notify` events and the script hear of it.
    void StartShow(bool notify);
    void StartHide(bool notify);
    bool IsFading() const { return fade_.isRunning; }

    void CreateItems(const ScriptValueRef& items);
    // From 0. An option also shows that value.
    void SetActiveItem(int item, int value = -1);
    int GetActiveItem() const { return selected_; }
    void SetPictures(int item, UiResource* first, UiResource* second);
    // What is written below the row, until another item is chosen
    void SetChoiceText(const std::u16string& text);

    void Update(float seconds);

private:
    ItemMenu(const std::string& table, const ScriptValueRef& menu);

    struct Item
    {
        ItemButton* button;
        int value = 0; // of an option, from 1; 0: it is none
    };
    enum Orientation
    {
        MENU_HORIZONTAL,
        MENU_VERTICAL,
    };
    enum Pending
    {
        NOTHING,
        ACTION,
        BACK,
    };
    struct Fade
    {
        bool isRunning = false, notifies = false;
        float elapsed = 0.0f, duration = 0.0f; // seconds
        float fromOpacity = 0.0f, toOpacity = 0.0f;
        float fromSlide = 0.0f, toSlide = 0.0f;
    };

    // The menu's table and its rows. Each leaves its value on the interpreter's stack.
    ScriptValueRef PushMenu() const { return menu_.Push(menu_.Interpreter()); }
    ScriptValueRef PushItem(int item) const; // of an option the shown value

    template <typename... Arguments> bool Call(const char* function, const Arguments&... arguments);
    void CallOfItem(int part);
    void ReadOptions();
    void AdoptWindows();
    void ShowValue(int item, int value);
    int CountValues(int item) const;
    void LayOut();

    bool HearsKeys() const { return isShown_ && !fade_.isRunning && !items_.empty(); }
    void OnKey(int key);
    void OnAction();
    void OnArrow(int key);
    void ChangeValue(int step);
    void Choose(int item);
    void TellChange(int from);
    void RunPending();

    void StartFade(float opacity, float slide, bool notify);
    void UpdateFade(float seconds);
    void SetOpacity(float opacity);

    const ScriptRegistryRef menu_;
    ScriptRegistryRef entries_;
    const int textureGroup_;
    const std::string group_; // of its resources and windows
    Window *frame_ = nullptr, *row_ = nullptr;
    MenuCaption* caption_ = nullptr;
    std::vector<Item> items_;
    int selected_ = 0;

    Orientation orientation_ = MENU_HORIZONTAL;
    float top_ = 351.0f, padding_ = 0.0f; // units

    bool isShown_ = false;
    float opacity_ = 0.0f; // of the row
    Fade fade_;
    const char* announced_ = nullptr; // the script's function that is called with the next update
    Pending pending_ = NOTHING;       // acts on whatever is selected at the next update
    bool hasMoved_ = false;           // since the last update; buttons pressed after a move are ignored
};
