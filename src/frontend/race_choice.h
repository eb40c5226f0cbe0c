#pragma once

#include "render/material.h"

class ScriptValueRef;

// Shows what the script's table `Choice` offers, and hands it the player's keys.
class RaceChoice
{
public:
    explicit RaceChoice(Material& plain) : plain_(plain) {}

    void Update();
    void Draw();

private:
    void DrawRow(float top, const ScriptValueRef& row, bool selected);
    void DrawPlate(float top, float height, bool selected);

    Material& plain_;
};
