#pragma once

#include "art/canvas.h"

struct OverallsStyle
{
    Colour suit;
    int number = 1; // on the back and the chest
    bool hasMoustache = false;
};

// What a driver wears, from helmet to boots: the texture of their skin (shapes/figure_skin.h).
Canvas Overalls(const OverallsStyle& style);
// A crash-test dummy with an accent colour.
Canvas DummySkin(const Colour& own);
