#pragma once

#include "core/maths.h"
#include "writers/collision_mesh_writer.h"

#include <string>
#include <vector>

// The same scene for both engines.

struct PlannedBody
{
    Vector3 half;
    float mass;
    Vector3 position;
    Vector3 velocity{};
    float push = 0.0f;  // N, always towards the middle
    bool isCar = false; // never rests
    bool isBone = false;
    bool rests = false; // at the start
};

struct PlannedJoint
{
    int body1, body2;
    Vector3 anchor;
    Vector3 axis; // the hinge's; a ball's first one, along the limb
    bool isHinge;
    float limit; // rad, either way
};

struct PlannedScene
{
    CollisionMeshSource ground;
    std::vector<PlannedBody> bodies;
    std::vector<PlannedJoint> joints;
};

float GroundHeight(float x, float z);

// The level force of a body's push at its place.
Vector3 PushAt(const Vector3& position, float push);

// Eight cars drive into a heap among crates, and four drivers fly out.
PlannedScene PileUp();
PlannedScene RestingCrates(int count);

// What the steps of a scene took and held.
struct StepRecord
{
    float microseconds;
    int awake;
    int contacts;
};

// One round: a thousand steps.
class SceneRun
{
public:
    void Clear() { steps_.clear(); }
    void Add(const StepRecord& step) { steps_.push_back(step); }
    double AwakeSteps() const; // bodies times steps
    std::string Summary(const std::string& name) const;

private:
    std::vector<StepRecord> steps_;
};
