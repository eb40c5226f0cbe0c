#include "world/track.h"

#include "physics/physics_world.h"
#include "world/dynamic_object_set.h"

namespace
{
Track* currentTrack = nullptr;
} // namespace

Track* GetCurrentTrack()
{
    return currentTrack;
}

Track::Track(TrackPaths paths) : TrackLook(std::move(paths))
{
    // Set first, because loading already uses it.
    currentTrack = this;
}

Track::~Track()
{
    if (currentTrack == this)
        currentTrack = nullptr;
}

void Track::SetPhysicsWorld(PhysicsWorld& world)
{
    physicsWorld = &world;
    world.collisionMesh = &collisionMesh;
    world.surfaces = physicsSurfaces.data();
}
