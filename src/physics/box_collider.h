#pragma once

#include "physics/contact_joint.h"

#include <span>

struct Box;
class RigidBody;

// Most contacts that two bodies can have at once.
constexpr int kMaxBoxContacts = 8;

// Where two bodies touch, at most `budget` points for each pair of boxes: position,
// normal and depth. Gives their number. A body with TwoBoxes meets one without by
// its two sub-boxes, each with at most 4 points.
int CollideBodyBoxes(const RigidBody& bodyA, const RigidBody& bodyB,
                     std::span<ContactPoint, kMaxBoxContacts> out, int budget);

int CollideBoxes(const Box& boxA, const Box& boxB, const RigidBody& bodyA, const RigidBody& bodyB,
                 std::span<ContactPoint> out);

// Chooses out.size() of the points: `first`, and those that lie most evenly around the middle.
void CullContactPoints(std::span<const Vector2> points, int first, std::span<int> out);
