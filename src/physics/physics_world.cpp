#include "physics/physics_world.h"

#include "physics/mesh_collider.h"

#include <algorithm>

namespace
{
constexpr size_t kMaxImpactEvents = 24;

// A body that stays below these speeds for more than kIdleSteps goes to rest. Any body that may sleep does so
// after kAwakeSteps.
constexpr float kRestSpeedSq = 0.0225f; // (0.15 m/s)^2
constexpr float kRestSpinSq = 1.44f;    // (1.2 rad/s)^2
constexpr int kIdleSteps = 12;
constexpr int kAwakeSteps = 2000;

bool AreJoined(const RigidBody& a, const RigidBody& b)
{
    return std::ranges::any_of(a.jointNodes, [&](const JointNode* node) { return node->other == &b; });
}
} // namespace

// Enough for crowded races: a step allocates only beyond that.
PhysicsWorld::PhysicsWorld() : contacts_(kMaxContacts + kMaxMeshContacts), contactJoints_(kMaxContacts)
{
    impactEvents.reserve(kMaxImpactEvents);
    for (std::vector<RigidBody*>* bodies : {&simulated_, &moved_, &chosen_, &islandBodies_})
        bodies->reserve(1024);
    touching_.reserve(1024);
    islandJoints_.reserve(1024);
    inverseInertias_.reserve(1024);
}

void PhysicsWorld::AddBody(RigidBody& body)
{
    if (body.Has(BodyFlags::InCollision))
        return;
    body.flags |= BodyFlags::InCollision | BodyFlags::PoseChanged | BodyFlags::BoundsChanged;
    broadphase_.Insert(body);
    QueueMoved(body);
}

void PhysicsWorld::RemoveBody(RigidBody& body)
{
    if (!body.Has(BodyFlags::InCollision))
        return;
    DisableBody(body);
    broadphase_.Remove(body);
    if (body.Has(BodyFlags::MovedQueued))
        std::erase(moved_, &body);
    body.flags &= ~(BodyFlags::InCollision | BodyFlags::MovedQueued);
}

void PhysicsWorld::EnableBody(RigidBody& body)
{
    if (body.Has(BodyFlags::Simulated) || !body.Has(BodyFlags::InCollision))
        return;
    body.flags |= BodyFlags::Simulated;
    body.islandState = 0;
    body.BuildJointList();
    simulated_.push_back(&body);
}

void PhysicsWorld::DisableBody(RigidBody& body)
{
    if (!body.Has(BodyFlags::Simulated))
        return;
    if (!body.touchCallback)
        body.creditBody = nullptr;
    body.ClearAccumulators();
    body.flags &= ~(BodyFlags::Simulated | BodyFlags::Woken);
    // Usually the body was woken just now, so it is near the end.
    const auto found = std::find(simulated_.rbegin(), simulated_.rend(), &body);
    simulated_.erase(std::next(found).base());
}

void PhysicsWorld::UpdateBodyBounds(RigidBody& body)
{
    constexpr uint32_t changed = BodyFlags::PoseChanged | BodyFlags::BoundsChanged;
    if (!body.Has(BodyFlags::InCollision) || !body.Has(changed))
        return;
    body.flags &= ~changed;
    broadphase_.Update(body);
    QueueMoved(body);
}

void PhysicsWorld::QueueMoved(RigidBody& body)
{
    if (!body.movedCallback || body.Has(BodyFlags::MovedQueued))
        return;
    body.flags |= BodyFlags::MovedQueued;
    moved_.push_back(&body);
}

void PhysicsWorld::RunMovedCallbacks()
{
    for (size_t i = 0; i < moved_.size(); ++i)
    {
        RigidBody& body = *moved_[i];
        body.movedCallback(stepLength, body.userData);
        body.flags &= ~BodyFlags::MovedQueued;
    }
    moved_.clear();
}

void PhysicsWorld::Step()
{
    contactCount_ = contactJointCount_ = 0;
    WakeTouched();
    // Callbacks may enable bodies, so these loops go by index.
    for (size_t i = 0; i < simulated_.size(); ++i)
    {
        RigidBody& body = *simulated_[i];
        body.BuildJointList();
        body.islandState = 0;
        if (body.preStepCallback)
            body.preStepCallback(stepLength, body.userData);
    }
    CollisionPass();
    EnableJointed();
    SolveIslands();

    broadphase_.UpdateAll(simulated_);
    for (RigidBody* body : simulated_)
    {
        body->flags &= ~(BodyFlags::PoseChanged | BodyFlags::BoundsChanged);
        QueueMoved(*body);
    }
    RestIdleBodies();
}

PhysicsWorld::Meeting PhysicsWorld::MeetingOf(RigidBody& body, RigidBody& other) const
{
    if (!(other.category & body.collideMask) || AreJoined(body, other))
        return Meeting::Ignored;
    if (!broadphase_.OverlapInHeight(body, other) ||
        !BoxesOverlap(other, other.shape->box, body.shape->box, body))
        return Meeting::Apart;
    if (!body.Has(BodyFlags::Trigger) && !other.Has(BodyFlags::Trigger))
        return Meeting::Touch;
    for (RigidBody* trigger : {&body, &other})
        if (trigger->Has(BodyFlags::Trigger))
            trigger->flags |= BodyFlags::Triggered;
    return Meeting::Apart;
}

// Finds the pairs that touch. If a simulated body touches a resting one, that one takes part in this step,
// and the collision pass decides whether the hit frees it.
void PhysicsWorld::WakeTouched()
{
    touching_.clear();
    chosen_.clear();
    broadphase_.BeginStep();
    for (RigidBody* body : simulated_)
    {
        const auto touch = [&](RigidBody& other, const Broadphase::Pair& pair)
        {
            switch (MeetingOf(*body, other))
            {
            case Meeting::Ignored:
                return false; // and the pair is offered to the other body, too
            case Meeting::Touch:
                touching_.push_back(pair);
                WakePartner(other);
                break;
            case Meeting::Apart:
                break;
            }
            return true;
        };
        broadphase_.ForEachPair(*body, touch);
    }
    for (RigidBody* body : chosen_)
        EnableBody(*body);
}

void PhysicsWorld::WakePartner(RigidBody& body)
{
    if (body.Has(BodyFlags::Simulated | BodyFlags::Woken))
        return;
    const auto wake = [&](RigidBody& woken)
    {
        woken.flags |= BodyFlags::Woken;
        chosen_.push_back(&woken);
    };
    if (!body.group)
        return wake(body);
    for (RigidBody* member = body.group->head; member; member = member->nextInGroup)
        wake(*member);
}

// Bodies joined to a moving one move as well.
void PhysicsWorld::EnableJointed()
{
    for (size_t i = 0; i < simulated_.size(); ++i)
        for (const JointNode* node : simulated_[i]->jointNodes)
            if (node->other && node->joint->IsEnabled())
                EnableBody(*node->other);
}

void PhysicsWorld::SolveIslands()
{
    std::vector<RigidBody*>& open = chosen_;
    for (RigidBody* first : simulated_)
    {
        if (first->islandState != 0)
            continue;
        islandBodies_.clear();
        islandJoints_.clear();
        first->islandState = 1;
        open.assign(1, first);
        while (!open.empty())
        {
            RigidBody* body = open.back();
            open.pop_back();
            islandBodies_.push_back(body);
            for (JointNode* node = body->stepJoints; node; node = node->next)
            {
                RigidBody* other = node->other;
                if (node->joint->inIsland || (other && !other->Has(BodyFlags::Simulated)))
                    continue;
                node->joint->inIsland = true;
                islandJoints_.push_back(node->joint);
                if (other && other->islandState == 0)
                {
                    other->islandState = 1;
                    open.push_back(other);
                }
            }
        }
        SolveIsland();
    }
}

void PhysicsWorld::RestIdleBodies()
{
    chosen_.clear();
    for (RigidBody* body : simulated_)
    {
        if (!body->Has(BodyFlags::MaySleep | BodyFlags::NeverSleeps))
            continue;
        const bool moves =
            LengthSq(body->linearVelocity) > kRestSpeedSq || LengthSq(body->angularVelocity) > kRestSpinSq;
        body->idleSteps = moves ? 0 : body->idleSteps + 1;
        ++body->awakeSteps;
        if (!body->Has(BodyFlags::NeverSleeps) &&
            (body->idleSteps > kIdleSteps || body->awakeSteps > kAwakeSteps))
            chosen_.push_back(body);
    }
    for (RigidBody* body : chosen_)
        DisableBody(*body);
}
