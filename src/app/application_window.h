#pragma once

#include "core/timer.h"

namespace platform
{
struct Event;
}

// What the program's window has told: whether it is to end, and whether it can be
// seen. Everything that waits while the game runs pumps its messages.
class AppWindow
{
public:
    // Handles what has arrived; keys go to the input manager. With `wait` it sleeps while
    // the window is minimised. False once the program is to end.
    bool PumpMessages(bool wait);

    // Milliseconds that have passed up to the last pump.
    uint32_t GetTimeMs() const { return clock_.TotalMs(); }

    bool quit = false;
    bool windowActive = true;        // false while the window is minimised
    bool highQualityShaders = false; // the adapter takes the full shader library

private:
    void Handle(const platform::Event& event);
    void ShowState() const;

    Timer clock_;
};

// The one window; it exists as long as the program.
AppWindow& GetAppWindow();
