#pragma once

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

    bool quit = false;
    bool windowActive = true;        // false while the window is minimised
    bool highQualityShaders = false; // the adapter takes the full shader library

private:
    void Handle(const platform::Event& event);
    void ShowState() const;
};

// The one window; it exists as long as the program.
AppWindow& GetAppWindow();
