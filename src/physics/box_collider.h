#pragma once

#include "physics/contact_joint.h"

#include <span>

struct Box;
class RigidBody;

// The most contacts between two bodies.
constexpr int kMaxBoxContacts = 8;

// Finds where two bodies touch: position, normal and depth of at most `budget` points per pair of boxes.
// Returns their number. If only one body has TwoBoxes, both of its sub-boxes are tested, each with at most 4
// points.
int CollideBodyBoxes(const RigidBody& bodyA, const RigidBody& bodyB,
                     std::span<ContactPoint, kMaxBoxContacts> out, int budget);

int CollideBoxes(const Box& boxA, const Box& boxB, const RigidBody& bodyA, const RigidBody& bodyB,
                 std::span<ContactPoint> out);

// Chooses out.size() of the points: `first`, and those spread most evenly around the centre.
void CullContactPoints(std::span<const Vector2> points, int first, std::span<int> out);
