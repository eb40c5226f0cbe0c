#pragma once

#include "vehicle/player.h"

// A computer driver: one of the profiles of the database, at the skill of a class.
class AIPlayer : public Player
{
public:
    // Profiles count from 1, skills from 0.
    AIPlayer(int index, int profile, int skill);

    PlayerType GetType() const override { return PLAYERTYPE_AI; }
};
