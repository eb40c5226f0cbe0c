#pragma once

#include <span>
#include <vector>

class Player;

// Dents cost time: in each frame two cars may bend their bodies, or two may fit their collision
// boxes to them. The others wait for their turn.
class DamageQueue
{
public:
    DamageQueue();

    void Clear();
    // Once a frame, after the steps.
    void Serve(std::span<Player* const> players);

private:
    static constexpr int kServed = 2;

    std::vector<Player*> dents_, refits_; // the first is next
};
