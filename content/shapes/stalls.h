#pragma once

#include "shapes/stall.h"

// The fourteen games of the stunt fair: their targets and everything around them.
namespace stalls
{
// The driver's landing spot or distance counts.
void Curling(Stall& stall);
void Bullseye(Stall& stall);
void StoneSkipping(Stall& stall);
void SkiJump(Stall& stall);
// What the driver flies through counts.
void HighJump(Stall& stall);
void RingOfFire(Stall& stall);
void FieldGoal(Stall& stall);
void Basketball(Stall& stall);
void Soccer(Stall& stall);
// What the driver hits counts.
void Darts(Stall& stall);
void Breakdown(Stall& stall);
void RoyalFlush(Stall& stall);
void Bowling(Stall& stall);
void Baseball(Stall& stall);
} // namespace stalls
