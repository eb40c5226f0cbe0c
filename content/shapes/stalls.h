#pragma once

#include "shapes/stall.h"

// The fourteen games of the stunt fair: what one aims at, and what stands around it.
namespace stalls
{
// It counts where the driver comes to lie, or how far he gets.
void Curling(Stall& stall);
void Bullseye(Stall& stall);
void StoneSkipping(Stall& stall);
void SkiJump(Stall& stall);
// It counts through what he flies.
void HighJump(Stall& stall);
void RingOfFire(Stall& stall);
void FieldGoal(Stall& stall);
void Basketball(Stall& stall);
void Soccer(Stall& stall);
// It counts what he hits.
void Darts(Stall& stall);
void Breakdown(Stall& stall);
void RoyalFlush(Stall& stall);
void Bowling(Stall& stall);
void Baseball(Stall& stall);
} // namespace stalls
