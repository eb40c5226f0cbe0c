#pragma once

#include "ai/ai_player.h"

// The computer at a local player's wheel, for who only wants to look. Everybody else takes him for the
// human: he has a view, its displays and its sounds, and the others wait for him.
class DemoDriver : public AIPlayer
{
public:
    using AIPlayer::AIPlayer;

    PlayerType GetType() const override { return PLAYERTYPE_LOCAL; }
    // Behind a dark screen, like the human: nobody sees it, so he need not wait.
    bool Respawn(bool forced) override
    {
        const bool isDark = wayBack.IsFading();
        if (isDark && IsOut() && ReturnsRepaired())
            Return();
        return AIPlayer::Respawn(forced || isDark);
    }
};
