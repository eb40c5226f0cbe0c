#include "race/damage_queue.h"

#include "app/race_records.h"
#include "app/race_status.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>

DamageQueue::DamageQueue()
{
    dents_.reserve(kMaxPlayers);
    refits_.reserve(kMaxPlayers);
}

void DamageQueue::Clear()
{
    dents_.clear();
    refits_.clear();
}

void DamageQueue::Serve(std::span<Player* const> players)
{
    const auto waits = [](const std::vector<Player*>& queue, const Player* player)
    { return std::ranges::find(queue, player) != queue.end(); };
    for (Player* player : players)
    {
        const Car& car = *player->car;
        if (!car.bodyContacts.empty() && !waits(dents_, player))
        {
            // A lone player always sees their own car, so it goes first.
            const bool isFirst = !GetRaceMode().splitsScreen && player->GetType() == PLAYERTYPE_LOCAL;
            dents_.insert(isFirst ? dents_.begin() : dents_.end(), player);
        }
        if (car.damage.bodyDeformed && !waits(refits_, player))
            refits_.push_back(player);
    }

    std::vector<Player*>& queue = dents_.empty() ? refits_ : dents_;
    const auto end = queue.begin() + std::min<std::ptrdiff_t>(kServed, std::ssize(queue));
    for (auto next = queue.begin(); next != end; ++next)
        (&queue == &dents_ ? (*next)->car->damage.contactsGranted : (*next)->car->damage.refitGranted) = true;
    queue.erase(queue.begin(), end);
}
