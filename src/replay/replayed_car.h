#pragma once

#include "replay/car_key_frame.h"

class Car;

// What a recording does to a car. The physics goes on from there.

void SetControls(Car& car, const CarKeyFrame::Motion& motion);
void SetMotion(Car& car, const CarKeyFrame::Motion& motion); // with its controls
// Only at keys: in between the springs find the ground by themselves, and better.
void SetSprings(Car& car, const CarKeyFrame::Motion& motion);
// Takes a share of what it is beside its way.
void BendTowards(Car& car, const CarKeyFrame::Motion& way, float share);

void PutBack(Car& car, const CarKeyFrame::Motion& motion, int gear); // onto the road
void SetWrecked(Car& car, bool isWrecked);                           // it explodes, or is new again
void SetGhost(Car& car, bool isGhost);                               // others drive through it
void ThrowDriver(Car& car, const CarKeyFrame& thrown);
