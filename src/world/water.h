#pragma once

class RigidBody;

// Applies buoyancy and drag to a part of a driver in the track's water. False if the part is not in the
// water.
bool ApplyWaterBuoyancy(RigidBody& body);
