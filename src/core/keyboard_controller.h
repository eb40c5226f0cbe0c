#pragma once

#include "core/controller.h"

#include <deque>

// The keyboard, which is always there. Keys are virtual-key codes.
class KeyboardController : public Controller
{
public:
    KeyboardController();

    void OnKeyDown(int key, bool repeat);
    void OnKeyUp(int key);

    // Presses since the last frame; repeats of a held key do not count.
    int GetPressCount(int key) const;
    bool IsKeyDown(int key) const;
    // The first key of those that can be bound, or 0. Return cannot: menus need it.
    int FirstPressedKey() const;
    // The player's own choice; 0 when there is none.
    int GetBoundKey(int row) const { return bindings_[row].code; }

    // Several players share the screen and one has the keyboard: it drives no other's car.
    bool hasOwnPlayer = false;

    void Start() override;
    void Stop() override;
    void Refresh() override;
    void EndFrame() override;
    bool IsMenuActionPressed(int row) const override;
    bool IsMenuActionDown(int row) const override;
    bool IsActionPressed(int row) const override;
    bool IsActionDown(int row) const override;
    CaptureState Capture() override;

private:
    std::array<bool, 256> down_{};
    std::array<int, 256> pressCounts_{};
    std::deque<int> menuKeys_; // pressed, for the menus; the oldest first
};
