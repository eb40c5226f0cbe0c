#pragma once

#include <span>

// Notices when a controller that somebody plays with is pulled out, and when it is back.
class ControllerWatch
{
public:
    enum Mode
    {
        OFF,
        ANY_CONTROLLER, // somebody has to claim one: the banner asks for it while there is none
        EACH_PLAYER,
    };
    enum Change
    {
        NOTHING_NEW,
        WENT_MISSING,
        CAME_BACK,
    };

    // The controllers of the input manager that must be there. None ends the watch without news.
    Change Check(std::span<const int> controllers);

    bool IsMissing() const { return missing_ >= 0; }
    int MissingController() const { return missing_; } // -1: none
    bool ShowsBanner(bool gameStarted) const;

    Mode mode = OFF;

private:
    int missing_ = -1;
};
