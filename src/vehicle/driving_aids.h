#pragma once

class Car;

// What makes it an arcade game: slides that fade, a tail that comes back, steering that aims for a curve, and
// extra thrust. The car and the ground (TireDynamics) set the amounts. Once per step, after the tyre forces.
void ApplyDrivingAids(Car& car);
