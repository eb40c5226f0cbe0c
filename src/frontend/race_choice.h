#pragma once

#include "render/material.h"

#include <string>

// Shows what the script's table `Choice` offers, and hands it the player's keys.
class RaceChoice
{
public:
    explicit RaceChoice(Material& plain) : plain_(plain) {}

    void Update();
    void Draw();

private:
    void DrawRow(int row, std::u16string_view label, std::u16string_view value, bool selected);

    Material& plain_;
};
