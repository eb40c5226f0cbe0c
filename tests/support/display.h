#pragma once

#include <string>
#include <sys/types.h>
#include <vector>

// A display of this test program's own, without a screen. DISPLAY names it while it
// lives, and commands that run on it press the keys.
class Display
{
public:
    Display();
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    // Needed to minimise windows and to close them.
    void StartWindowManager();
    // Runs a command and waits for its end: "xdotool keydown Shift_L key a", "setxkbmap de".
    void Run(const std::string& command) const;

private:
    std::vector<pid_t> processes_;
};
