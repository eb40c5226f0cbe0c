#pragma once

#include <span>
#include <vector>

class Player;

// Dents are expensive: each frame two cars may deform their bodies, or two may refit their collision boxes.
// The others queue.
class DamageQueue
{
public:
    DamageQueue();

    void Clear();
    // Once a frame, after the steps.
    void Serve(std::span<Player* const> players);

private:
    static constexpr int kServed = 2;

    std::vector<Player*> dents_, refits_; // front first
};
