#include "physics/physics_world.h"
#include "vehicle/car.h"
#include "world/track.h"

void Car::SetPhysicsActive(bool active)
{
    if (active == inWorld)
        return;
    inWorld = active;
    if (active)
    {
        world->AddBody(body);
        world->EnableBody(body);
    }
    else
        world->RemoveBody(body);
    for (Wheel& wheel : wheels)
        active ? wheel.AddToWorld() : wheel.RemoveFromWorld();
}

void Car::EndFrame()
{
    for (Wheel& wheel : wheels)
        wheel.UpdateTireModelRotation();
    model.root.UpdateWorldMatrices();
}
