#pragma once

class RigidBody;

// Carries and brakes a body of a driver who has fallen into the track's water. False for one
// that is clear of it.
bool ApplyWaterBuoyancy(RigidBody& body);
