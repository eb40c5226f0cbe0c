#include "game/controller_watch.h"

#include "core/input_manager.h"

#include <algorithm>

bool ControllerWatch::HasLostOne(std::span<const int> controllers)
{
    const auto isLost = [controllers](int index)
    { return std::ranges::count(controllers, index) > 0 && !GetInputManager()->IsConnected(index); };
    std::erase_if(missing_, [&](int index) { return !isLost(index); });
    const size_t known = missing_.size();
    for (const int index : controllers)
        if (isLost(index) && std::ranges::count(missing_, index) == 0)
            missing_.push_back(index);
    return missing_.size() > known;
}

bool ControllerWatch::ShowsBanner(bool gameStarted) const
{
    return IsMissing() ||
           (mode == ANY_CONTROLLER && gameStarted && GetInputManager()->activePlayerCount == 0);
}
