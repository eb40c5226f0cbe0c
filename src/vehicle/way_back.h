#pragma once

#include <cstdint>

class Player;

// The way back onto the road: when it is offered, the black moment while the car is moved, and
// the time after it in which others drive through him.
class WayBack
{
public:
    static constexpr int kFadeMs = 500; // to black, and the same back again

    void Clear() { *this = {}; }

    void CheckButton(Player& player); // once a frame
    void Ask(Player& player, bool byPlayer);
    // EVENT_PLAYER_RESPAWN follows in the dark, with the data; then a repair.
    void Begin(int32_t data, bool repair);
    void Hide(); // for good: a stunt is over
    void Step(Player& player, int stepMs);
    bool IsFading() const { return fading_; }
    float GetDarkness() const; // of his view, 0 to 1

    void BeginGhost(Player& player, int ms);
    void EndGhost(Player& player);
    bool IsGhost() const { return ghost_; }

    bool isOffered = false; // driver out, or 5 s stuck: the reset key helps
    bool isAsked = false;   // in this frame
    bool isStuck = false;   // so the car says, after 8 s
    int stuckMs = 0;        // hardly moving

private:
    void StepFade(Player& player, int stepMs);
    void StepGhost(Player& player, int stepMs);

    bool fading_ = false;
    bool repairs_ = false;
    int32_t data_ = 0;
    int fadeOutMs_ = 0, fadeInMs_ = 0; // left
    bool ghost_ = false;
    int ghostMs_ = 0; // left
};
