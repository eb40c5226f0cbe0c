#include "game/controller_watch.h"

#include "core/input_manager.h"

ControllerWatch::Change ControllerWatch::Check(std::span<const int> controllers)
{
    const bool wasMissing = IsMissing();
    missing_ = -1;
    for (const int index : controllers)
    {
        const Controller* controller = GetInputManager()->GetController(index);
        if (!controller || !controller->IsConnected())
            missing_ = index;
    }
    if (controllers.empty() || IsMissing() == wasMissing)
        return NOTHING_NEW;
    return IsMissing() ? WENT_MISSING : CAME_BACK;
}

bool ControllerWatch::ShowsBanner(bool gameStarted) const
{
    return IsMissing() ||
           (mode == ANY_CONTROLLER && gameStarted && GetInputManager()->activePlayerCount == 0);
}
