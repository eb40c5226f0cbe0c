#pragma once

#include "core/maths.h"
#include "writers/collision_mesh_writer.h"

#include <string>
#include <vector>

// One scene for both engines.

struct PlannedBody
{
    Vector3 half;
    float mass;
    Vector3 position;
    Vector3 velocity{};
    float push = 0.0f;  // N, always towards the centre
    bool isCar = false; // never sleeps
    bool isBone = false;
    bool rests = false; // at the start
};

struct PlannedJoint
{
    int body1, body2;
    Vector3 anchor;
    Vector3 axis; // the hinge's axis; for a ball joint the first one, along the limb
    bool isHinge;
    float limit; // rad, in both directions
};

struct PlannedScene
{
    CollisionMeshSource ground;
    std::vector<PlannedBody> bodies;
    std::vector<PlannedJoint> joints;
};

float GroundHeight(float x, float z);

// The horizontal force that pushes a body at this position.
Vector3 PushAt(const Vector3& position, float push);

// Eight cars crash into a heap of crates, and four drivers fly out.
PlannedScene PileUp();
PlannedScene RestingCrates(int count);

// Duration and contents of a scene's steps.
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
    double AwakeSteps() const; // sum of awake bodies over all steps
    std::string Summary(const std::string& name) const;

private:
    std::vector<StepRecord> steps_;
};
