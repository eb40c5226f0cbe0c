#include "ai/ai_player.h"

#include "core/property_db.h"

AIPlayer::AIPlayer(int index, int profile, int skill) : Player(index)
{
    const std::string path =
        "Rallion2.Profiles.Profile[" + std::to_string(profile - 1) + "].Class[" + std::to_string(skill) + "]";
    PropertyDb* choice = PropertyDb::GetRoot()->GetTable(path.c_str());
    // The profiles count cars from 1, the garage from 0.
    carIndex = choice->GetInt("CarNum") - 1;
    carSkin = choice->GetInt("Skin");
}
