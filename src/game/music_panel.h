#pragma once

#include "render/material.h"

#include <cstdint>

// The bar that slides in, names the piece of music that has begun, and slides out.
class MusicPanel
{
public:
    // Its picture belongs to the state that the game is in. The top is told in units of the screen.
    static constexpr float kMenuTop = 60.0f, kRaceTop = 78.0f; // in a race below the displays' bars
    void Create(float top);
    void Destroy();

    void Show() { phase_ = SLIDE_IN, time_ = 0.0f; }
    void Hide() { phase_ = HIDDEN; }
    void Draw(uint32_t realStepMs);

private:
    enum Phase
    {
        HIDDEN,
        SLIDE_IN,
        ARRIVED,
        TEXT_IN,
        TEXT,
        TEXT_OUT,
        FADE_OUT,
    };

    void DrawBar(float left, float alpha);
    void DrawTitle(float alpha);

    Material material_;
    float top_ = kMenuTop;
    Phase phase_ = HIDDEN;
    float time_ = 0.0f; // seconds in this phase
};
