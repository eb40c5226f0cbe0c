#pragma once

#include <span>

// Notices when a player's controller is unplugged, and when it is back.
class ControllerWatch
{
public:
    enum Mode
    {
        OFF,
        ANY_CONTROLLER, // somebody has to claim one: the banner asks for it until there is one
        EACH_PLAYER,
    };
    enum Change
    {
        NOTHING_NEW,
        WENT_MISSING,
        CAME_BACK,
    };

    // Takes the controllers that must be connected, as numbers of the input manager. Without any, nothing is
    // reported.
    Change Check(std::span<const int> controllers);

    bool IsMissing() const { return missing_ >= 0; }
    int MissingController() const { return missing_; } // -1 if none is
    bool ShowsBanner(bool gameStarted) const;

    Mode mode = OFF;

private:
    int missing_ = -1;
};
