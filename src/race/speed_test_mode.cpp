#include "race/speed_test_mode.h"

#include "app/settings.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>

void SpeedTestPlayerScore::Reset()
{
    PlayerScore::Reset();
    topSpeed = 0;
}

void SpeedTestPlayerScore::CheckFrame(int32_t)
{
    if (!player || !player->car)
        return;
    constexpr float kKilometresPerHour = 3.6f, kMiles = 0.6213f;
    const float unit = GetSettings().game.imperialUnits ? kKilometresPerHour * kMiles : kKilometresPerHour;
    topSpeed =
        std::max(topSpeed, static_cast<int>(std::floor(Length(player->car->body.linearVelocity) * unit)));
}

std::unique_ptr<PlayerScore> SpeedTestMode::CreateScore(int index, Player* player)
{
    return std::make_unique<SpeedTestPlayerScore>(*this, index, player);
}
