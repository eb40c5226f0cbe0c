#pragma once

class Car;

// What no real car has, and what makes a game of it: slides that fade, a tail that comes back,
// steering that aims for a curve, and a push from nowhere. The car's own values and those of
// the ground say how much (TireDynamics). Once in each step, after the tyres' forces.
void ApplyDrivingHelps(Car& car);
