#pragma once

#include "core/controller.h"
#include "platform/game_device.h"

#include <deque>
#include <memory>
#include <optional>
#include <vector>

class KeyboardController;
namespace platform
{
struct Event;
}

// One typed key, for the widgets that take text.
struct KeyEvent
{
    char16_t character = 0; // 0 for keys that type nothing; 8, 9, 13 and 27 as in ASCII
    uint8_t key = 0;        // virtual-key code, 0 when the character came without a key
};

// Owns the keyboard and up to three game devices, and asks them all.
//
// A frame is Poll, the game's update with its queries, EndFrame.
class InputManager
{
public:
    InputManager();
    ~InputManager();

    bool Init(); // with all devices that there are, and those that come while the game runs
    bool Init(std::vector<std::unique_ptr<platform::GameDevice>> devices);
    void Shutdown();

    void Poll();
    // Drops presses and typed keys that nothing asked for. Only keys for the menus may wait for later frames.
    void EndFrame();
    // When the game changes its state: the same, and the controllers take over the player's options.
    void Update();

    enum Mode
    {
        MENU_INPUT, // no force feedback
        GAME_INPUT,
    };
    void SetMode(int mode);

    // Any controller; the one that answers becomes the last answering one. Actions are
    // the CONTROLLER_BUTTON_ numbers. While text is typed only the menu actions answer.
    bool IsMenuActionPressed(int action);
    bool IsMenuActionDown(int action);
    bool IsActionPressed(int action);
    bool IsActionDown(int action);

    // The keyboard is controller 0.
    int GetControllerCount() const { return static_cast<int>(controllers_.size()); }
    int CountConnectedControllers() const;
    Controller* GetController(int index) const; // null when there is none
    KeyboardController& GetKeyboard() const { return *keyboard_; }
    // Puts it into the player's options.
    void SelectController(int index);
    // A game device that somebody has just touched, or -1.
    int FindTouchedDevice() const;

    // What the window hears from the keyboard.
    void OnEvent(const platform::Event& event);

    // Typed keys are kept, the last 16, while textInput is set. Whoever begins to take
    // text clears what is left of earlier keys.
    void PushKeyEvent(const KeyEvent& event);
    bool TakeKeyEvent(KeyEvent& event); // false when none is left
    void ClearKeyEvents() { keyEvents_.clear(); }

    bool textInput = false;
    bool repeatText = true; // a held key goes on typing
    int lastAnsweringController = 0;
    int activePlayerCount = 0; // the players who have claimed a controller

private:
    using Query = bool (Controller::*)(int) const;
    bool AskAll(Query query, int action);
    void SelectSavedController();
    void AdmitNewDevice();

    std::vector<std::unique_ptr<Controller>> controllers_;
    KeyboardController* keyboard_ = nullptr;
    std::optional<platform::GameDeviceFinder> newDevices_;
    int mode_ = MENU_INPUT;
    std::deque<KeyEvent> keyEvents_;
};

void AcquireInputManager();
void ReleaseInputManager();
InputManager* GetInputManager(); // null before the first acquire
