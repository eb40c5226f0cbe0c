#pragma once

#include "core/maths.h"

#include <cstdint>
#include <vector>

class RigidBody;

// A contact as reported to a body that asks for it (RecordsBodyHits, RecordsTrackHits).
struct CollisionContact
{
    Vector3 position{}; // in the body's frame, unless it has WorldFrameRecords
    Vector3 normal{};   // in the same frame, towards the body
    Vector3 velocity{}; // in world space, relative to the other body or the track
    float impulse = 0.0f;
    float share = 1.0f; // between bodies: twice the other's share of the closing speed (0 to 2)
    uint16_t surface = 0;
    uint16_t surfaceSound = 0;
    RigidBody* body = nullptr;
    RigidBody* other = nullptr; // null: the track
};

// The owner reserves the capacity. Contacts beyond it are not recorded.
using ContactArray = std::vector<CollisionContact>;

// An audible hit.
struct ImpactEvent
{
    Vector3 velocity{}; // between bodies only
    Vector3 position{};
    float speed = 0.0f; // along the normal
    uint16_t sound1 = 0;
    uint16_t sound2 = 0;
    RigidBody* body = nullptr; // against the track only
};
