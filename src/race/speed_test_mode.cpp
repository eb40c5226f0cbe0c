#include "race/speed_test_mode.h"

#include "app/settings.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>

void SpeedTestPlayerScore::Reset()
{
    PlayerScore::Reset();
    topSpeed = 0;
}

void SpeedTestPlayerScore::CheckFrame(int32_t)
{
    if (!player || !player->car)
        return;
    const float speed = Length(player->car->body.linearVelocity);
    topSpeed = std::max(topSpeed, ToPlayersSpeed(speed));
    player->bestSpeed = std::max(player->bestSpeed, speed);
}

std::unique_ptr<PlayerScore> SpeedTestMode::CreateScore(int index, Player* player)
{
    return std::make_unique<SpeedTestPlayerScore>(*this, index, player);
}
