#pragma once

#include "replay/car_key_frame.h"

class Car;

// How a replay changes a car. The physics continues from there.

void SetControls(Car& car, const CarKeyFrame::Motion& motion);
void SetMotion(Car& car, const CarKeyFrame::Motion& motion); // including the controls
// Only at keys. In between, the springs follow the ground more accurately by themselves.
void SetSprings(Car& car, const CarKeyFrame::Motion& motion);
// Corrects a share of the distance to the recorded path.
void BendTowards(Car& car, const CarKeyFrame::Motion& way, float share);

void PutBack(Car& car, const CarKeyFrame::Motion& motion, int gear); // respawns it
void SetWrecked(Car& car, bool isWrecked);                           // explodes or repairs it
void SetGhost(Car& car, bool isGhost);                               // lets others drive through it
void ThrowDriver(Car& car, const CarKeyFrame& thrown);
