#pragma once

#include "physics/contact_records.h"
#include "physics/rigid_body.h"

#include <limits>

// Of all the objects that the driver touches in a step, the one touched closest to its centre.
class NearestTouch
{
public:
    void Add(const CollisionContact& contact)
    {
        const float distance = Length(contact.position - contact.other->Position());
        if (distance < distance_)
        {
            distance_ = distance;
            touched_ = contact.other;
            toucher_ = contact.body;
        }
    }

    explicit operator bool() const { return touched_ != nullptr; }
    const RigidBody* Touched() const { return touched_; }
    const RigidBody& Toucher() const { return *toucher_; } // the limb

private:
    float distance_ = std::numeric_limits<float>::max();
    const RigidBody* touched_ = nullptr;
    const RigidBody* toucher_ = nullptr;
};
