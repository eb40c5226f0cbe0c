#pragma once

#include <span>
#include <vector>

// Notices when a player's controller is unplugged.
class ControllerWatch
{
public:
    enum Mode
    {
        OFF,
        ANY_CONTROLLER, // somebody has to claim one: the banner asks for it until there is one
        EACH_PLAYER,
    };

    // Takes the controllers that must be connected, as numbers of the input manager. Returns true when one of
    // them has gone missing since the last call, even if others are missing already.
    bool HasLostOne(std::span<const int> controllers);

    bool IsMissing() const { return !missing_.empty(); }
    int MissingController() const { return IsMissing() ? missing_.back() : -1; } // the last one to go
    bool ShowsBanner(bool gameStarted) const;

    Mode mode = OFF;

private:
    std::vector<int> missing_;
};
