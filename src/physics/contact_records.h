#pragma once

#include "core/maths.h"

#include <cstdint>
#include <vector>

class RigidBody;

// A contact as the body that asked for it (RecordsBodyHits, RecordsTrackHits) sees it.
struct CollisionContact
{
    Vector3 position{}; // in the body's frame, unless it has WorldFrameRecords
    Vector3 normal{};   // same frame, towards the body
    Vector3 velocity{}; // world: relative to the other body, or to the track
    float impulse = 0.0f;
    float share = 1.0f; // bodies: twice the part of the closing speed that the other brought (0 to 2)
    uint16_t surface = 0;
    uint16_t surfaceSound = 0;
    RigidBody* body = nullptr;
    RigidBody* other = nullptr; // null: the track
};

// Its owner reserves the room; contacts beyond that are not recorded.
using ContactArray = std::vector<CollisionContact>;

// A hit that can be heard.
struct ImpactEvent
{
    Vector3 velocity{}; // between bodies only
    Vector3 position{};
    float speed = 0.0f; // along the normal
    uint16_t sound1 = 0;
    uint16_t sound2 = 0;
    RigidBody* body = nullptr; // against the track only
};
