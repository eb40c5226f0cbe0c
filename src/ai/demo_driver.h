#pragma once

#include "ai/ai_player.h"

// A computer driver in a local player's car, for a game that plays itself. Everything else treats it as
// human: it has a view, a HUD and sounds, and computer drivers wait for it.
class DemoDriver : public AIPlayer
{
public:
    using AIPlayer::AIPlayer;

    PlayerType GetType() const override { return PLAYERTYPE_LOCAL; }
    // Like a human's, its resets happen behind a faded screen. Nobody sees them, so there is no need to wait.
    bool Respawn(bool forced) override
    {
        const bool isDark = trackReset.IsFading();
        if (isDark && IsOut() && ReturnsRepaired())
            Return();
        return AIPlayer::Respawn(forced || isDark);
    }
};
