#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

// A virtual display for this test program alone. DISPLAY names it while it lives, and commands run on it
// press the keys.
class Display
{
public:
    Display();
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    // Needed to minimise and close windows.
    void StartWindowManager();
    // Runs a command and waits until it ends: "xdotool keydown Shift_L key a", "setxkbmap de".
    void Run(const std::string& command) const;

private:
    std::vector<pid_t> processes_;
};
