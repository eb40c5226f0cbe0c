#include "physics/physics_world.h"

#include "physics/box_collider.h"
#include "physics/mesh_collider.h"

#include <algorithm>

namespace
{
// m/s; slower contacts between bodies are not worth a joint
constexpr float kMinClosingSpeed = 0.01f;
// A body lighter than this share of a heavy one is felt in full: it is light anyway.
constexpr float kLightPart = 0.02f;
constexpr size_t kCrowd = 80;
constexpr int kMaxTrackContacts = 5;
// Contacts kept free for those that the owners add.
constexpr size_t kOwnersReserve = 8;

// Crowded steps get fewer contacts per pair.
int BudgetFor(size_t pairs)
{
    return pairs <= 16 ? 8 : pairs <= 48 ? 4 : pairs <= 96 ? 2 : 1;
}

Vector3 PointInBody(const Vector3& worldPoint, const RigidBody& body)
{
    return TransformDirectionInverse(worldPoint - body.Position(), body.pose);
}

bool HasRoom(const auto& vector)
{
    return vector.size() < vector.capacity();
}

// The credited owner is told only once about each prop with a bonus.
void Credit(RigidBody& woken, RigidBody* credit)
{
    woken.creditBody = credit;
    if (!woken.Has(BodyFlags::Untouched) || woken.bonusType == 0)
        return;
    woken.flags &= ~BodyFlags::Untouched;
    if (credit && credit->touchCallback)
        credit->touchCallback(&woken, credit->userData);
}

// The hit was strong enough: the body and its group stay in the simulation.
void FreeFromRest(RigidBody& body, const RigidBody& hitter, float stepLength)
{
    body.wakeThreshold = body.reactivationThreshold;
    RigidBody* const credit = hitter.creditBody;
    if (BodyGroup* group = body.group)
    {
        for (RigidBody* member = group->head; member; member = member->nextInGroup)
            Credit(*member, credit);
        group->Release();
    }
    else
        Credit(body, credit);

    body.flags &= ~BodyFlags::Woken;
    if (body.wokenCallback)
        body.wokenCallback(stepLength, body.userData);
}

void RecordBodyHit(const ContactPoint& contact, RigidBody& body, RigidBody& other, float side, float share)
{
    if (!body.Has(BodyFlags::RecordsBodyHits) || !body.collisionRecords || !HasRoom(*body.collisionRecords))
        return;
    if (body.Has(BodyFlags::RecordsOnlyClass1000) && other.bonusType != 1000)
        return;
    const Vector3 velocity = contact.velocity1 - contact.velocity2;
    const float sharedMass = body.mass * other.mass / (body.mass + other.mass);
    const bool inWorld = body.Has(BodyFlags::WorldFrameRecords);
    const Vector3 normal = contact.normal * side;
    body.collisionRecords->push_back(
        {.position = inWorld ? contact.position : PointInBody(contact.position, body),
         .normal = inWorld ? normal : TransformDirectionInverse(normal, body.pose),
         .velocity = velocity * side,
         .impulse = -sharedMass * Dot(velocity, contact.normal),
         .share = share,
         .body = &body,
         .other = &other});
}

// Who ran into whom: each body records twice the share of the closing speed that came from the other.
void RecordHits(const ContactPoint& contact, RigidBody& body1, RigidBody& body2)
{
    const float speed1 = -Dot(contact.velocity1, contact.normal),
                speed2 = Dot(contact.velocity2, contact.normal);
    float share1 = 2.0f * speed2 / std::fabs(speed1 + speed2);
    if (speed2 <= 0.0f)
        share1 = 0.0f;
    else if (speed1 <= 0.0f)
        share1 = 2.0f;
    RecordBodyHit(contact, body1, body2, 1.0f, share1);
    RecordBodyHit(contact, body2, body1, -1.0f, 2.0f - share1);
}
} // namespace

void PhysicsWorld::CollisionPass()
{
    const int budget = BudgetFor(touching_.size());
    for (const Broadphase::Pair& pair : touching_)
        CollideBodies(*pair.body1, *pair.body2, budget);
    RestUnfreed();

    const int trackBudget = simulated_.size() > kCrowd ? 1 : kMaxTrackContacts;
    for (size_t i = 0; i < simulated_.size(); ++i)
    {
        RigidBody& body = *simulated_[i];
        body.flags &= ~BodyFlags::Untouched;
        if (body.Has(BodyFlags::TrackCollision) && collisionMesh)
        {
            const size_t used = contactCount_ + kOwnersReserve;
            if (const int room = static_cast<int>(kMaxContacts - std::min(used, kMaxContacts)); room > 0)
                CollideWithTrack(body, body.Has(BodyFlags::CarBody) ? kMaxTrackContacts : trackBudget, room);
        }
        if (body.afterMeshContactsCallback)
            body.afterMeshContactsCallback(stepLength, body.userData);
    }
}

void PhysicsWorld::CollideBodies(RigidBody& body1, RigidBody& body2, int budget)
{
    ContactPoint found[kMaxBoxContacts];
    const int count = CollideBodyBoxes(body1, body2, found, budget);
    const ContactPoint* closing = nullptr;   // the fastest one that is closing
    const ContactPoint* strongest = nullptr; // the fastest one in either direction
    float closingSpeed = -kMinClosingSpeed, strongestSpeed = 0.0f;
    for (ContactPoint& contact : std::span(found, count))
    {
        contact.velocity1 = body1.VelocityAt(contact.position);
        contact.velocity2 = body2.VelocityAt(contact.position);
        const float push1 = Dot(contact.velocity2, contact.normal) * body2.mass * body1.inverseMass;
        const float push2 = -Dot(contact.velocity1, contact.normal) * body1.mass * body2.inverseMass;
        if (body1.Has(BodyFlags::Woken) && push1 > body1.wakeThreshold)
            FreeFromRest(body1, body2, stepLength);
        if (body2.Has(BodyFlags::Woken) && push2 > body2.wakeThreshold)
            FreeFromRest(body2, body1, stepLength);

        const float speed = Dot(contact.velocity1 - contact.velocity2, contact.normal);
        if (!(std::fabs(speed) > kMinClosingSpeed))
            continue;
        if (speed < closingSpeed)
        {
            closingSpeed = speed;
            closing = &contact;
        }
        if (std::fabs(speed) > strongestSpeed)
        {
            strongestSpeed = std::fabs(speed);
            strongest = &contact;
        }
        if (contactCount_ < kMaxContacts - kOwnersReserve)
        {
            contacts_[contactCount_] = contact;
            AddBodyContact(body1, body2, contacts_[contactCount_++]);
        }
    }

    if (closing)
        RecordHits(*closing, body1, body2);
    if (body1.Has(BodyFlags::KeepsTouchedAwake))
        body2.idleSteps = 0;
    if (body2.Has(BodyFlags::KeepsTouchedAwake))
        body1.idleSteps = 0;
    if (contactCallback && strongest && strongestSpeed >= callbackThreshold &&
        (body1.Has(BodyFlags::ImpactEvents) || body2.Has(BodyFlags::ImpactEvents)))
        contactCallback({.velocity = strongest->velocity1,
                         .position = strongest->position,
                         .speed = strongestSpeed,
                         .sound1 = static_cast<uint16_t>(body1.collisionSound),
                         .sound2 = static_cast<uint16_t>(body2.collisionSound)});
}

// Bodies that were only touched gently go back to rest, and act as walls for whatever touches them.
void PhysicsWorld::RestUnfreed()
{
    chosen_.clear();
    std::ranges::copy_if(simulated_, std::back_inserter(chosen_),
                         [](const RigidBody* body) { return body->Has(BodyFlags::Woken); });
    for (RigidBody* body : chosen_)
    {
        body->ConvertContactsToWorld();
        DisableBody(*body);
    }
}

void PhysicsWorld::CollideWithTrack(RigidBody& body, int budget, int room)
{
    const std::span<ContactPoint, kMaxMeshContacts> free(contacts_.data() + contactCount_, kMaxMeshContacts);
    const int count =
        CollideBodyWithMesh(*collisionMesh, body, free, surfaces, budget, body.Has(BodyFlags::CarBody));
    std::span<ContactPoint> found = free.first(count);
    if (count > room)
    {
        std::ranges::partial_sort(found, found.begin() + room, std::greater(), &ContactPoint::depth);
        found = found.first(room);
    }
    contactCount_ += found.size();
    for (ContactPoint& contact : found)
        AddTrackContact(body, contact);
    ReportTrackHits(body, found);
}

void PhysicsWorld::ReportTrackHits(RigidBody& body, std::span<const ContactPoint> found)
{
    const bool records = body.Has(BodyFlags::RecordsTrackHits) && body.collisionRecords;
    if (!records && body.collisionSound == 0)
        return;
    ImpactEvent event{.sound1 = static_cast<uint16_t>(body.collisionSound), .body = &body};
    for (const ContactPoint& contact : found)
    {
        if (records && !RecordTrackHit(body, contact))
            break;
        const float speed = std::fabs(Dot(contact.normal, contact.velocity1));
        if (speed > event.speed)
        {
            event.position = contact.position;
            event.speed = speed;
            event.sound2 = 2; // the ground's sound
        }
    }
    if (!contactCallback || event.speed == 0.0f || event.speed < callbackThreshold)
        return;
    contactCallback(event);
    if (HasRoom(impactEvents))
        impactEvents.push_back(event);
}

// False if the body's list is full.
bool PhysicsWorld::RecordTrackHit(RigidBody& body, const ContactPoint& contact) const
{
    if (!HasRoom(*body.collisionRecords))
        return false;
    const bool inWorld = body.Has(BodyFlags::WorldFrameRecords);
    const int sound = body.Has(BodyFlags::ImpactEvents) ? surfaces[contact.surface].collisionSound : 0;
    body.collisionRecords->push_back(
        {.position = inWorld ? contact.position : PointInBody(contact.position, body),
         .normal = inWorld ? contact.normal : TransformDirectionInverse(contact.normal, body.pose),
         .velocity = contact.velocity1,
         .impulse = -Dot(contact.normal, contact.velocity1) * body.mass,
         .surface = static_cast<uint16_t>(contact.surface),
         .surfaceSound = static_cast<uint16_t>(sound),
         .body = &body});
    return true;
}

// Null if all are in use.
ContactJoint* PhysicsWorld::NextContactJoint(RigidBody& body1, RigidBody* body2, ContactPoint& contact)
{
    if (contactJointCount_ == contactJoints_.size())
        return nullptr;
    ContactJoint& joint = contactJoints_[contactJointCount_++];
    joint.flags = JointFlags::Enabled;
    joint.inIsland = false;
    joint.body1 = joint.node2.other = &body1;
    joint.body2 = joint.node1.other = body2;
    joint.contact = &contact;
    body1.PushStepJoint(joint.node1);
    if (body2)
        body2->PushStepJoint(joint.node2);
    return &joint;
}

void PhysicsWorld::AddTrackContact(RigidBody& body, ContactPoint& contact)
{
    ContactJoint* joint = NextContactJoint(body, nullptr, contact);
    if (!joint)
        return;
    const PhysicsSurface& surface = surfaces[contact.surface];
    joint->flags |= JointFlags::Friction | JointFlags::Bounce;
    joint->friction = surface.bodyFriction * (body.Has(BodyFlags::TrackGrip) ? 1.25f : 1.0f);
    joint->restitution = surface.stiffness * body.restitution;
}

void PhysicsWorld::AddBodyContact(RigidBody& body1, RigidBody& body2, ContactPoint& contact)
{
    ContactJoint* joint = NextContactJoint(body1, &body2, contact);
    if (!joint)
        return;
    joint->flags |= JointFlags::Friction | JointFlags::Bounce;
    joint->friction = 0.7f;

    constexpr uint32_t classes = BodyFlags::HeavyClass | BodyFlags::PlayerClass;
    if ((body1.flags & classes) == (body2.flags & classes))
    {
        joint->restitution = (body1.restitution + body2.restitution) * 0.5f;
        return;
    }
    joint->restitution = 0.75f;
    if (body1.Has(BodyFlags::HeavyClass) && body2.Has(BodyFlags::HeavyClass))
    {
        joint->flags |= body1.Has(BodyFlags::PlayerClass) ? JointFlags::ScaleBody1 : JointFlags::ScaleBody2;
        joint->scale = classMassScale;
        return;
    }
    // A car keeps most of its speed when it hits loose objects.
    const bool firstIsHeavy = body1.Has(BodyFlags::HeavyClass);
    const RigidBody &heavy = firstIsHeavy ? body1 : body2, &loose = firstIsHeavy ? body2 : body1;
    if (loose.jointNodes.empty() && heavy.mass * loose.inverseMass * kLightPart < 1.0f)
    {
        joint->flags |= firstIsHeavy ? JointFlags::ScaleBody1 : JointFlags::ScaleBody2;
        joint->scale = heavy.contactMassScale;
    }
}

void PhysicsWorld::KeepAboveTrack(RigidBody& body) const
{
    const Vector3 way = body.linearVelocity * stepLength;
    const Vector3& half = body.shape->box.half;
    const float thin = std::min({half.x, half.y, half.z});
    if (!collisionMesh || LengthSq(way) < thin * thin)
        return; // too slow to pass through anything within a step
    const RayQuery query{.maxDistance = 1.0f, .surfaces = surfaces, .nearest = true};
    const Vector3 before = body.Position() - way;
    if (RayHit hit; collisionMesh->CastRay(query, before, way, &hit, ::CollideBodies))
    {
        Matrix4 pose = body.pose;
        pose.SetTranslation(before + way * hit.distance);
        body.SetPose(pose);
    }
}

void PhysicsWorld::AddProbeContact(const Vector3& position, const Vector3& normal, RigidBody& body,
                                   float depth, float restitution)
{
    if (contactCount_ >= kMaxContacts)
        return;
    ContactPoint& contact = contacts_[contactCount_];
    contact = {.position = position, .normal = normal, .depth = depth};
    ContactJoint* joint = NextContactJoint(body, nullptr, contact);
    if (!joint)
        return;
    ++contactCount_;
    if (restitution > 0.0f)
        joint->flags |= JointFlags::Bounce;
    joint->restitution = restitution;
    joint->friction = 0.0f;
}
