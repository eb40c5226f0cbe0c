/*
 * Builds a planned scene in PhysicsWorld and times its steps. The constructor turns each planned
 * body into an Item and links the items with joints, using the plan's indices. Gravity and the
 * push towards the centre come from a callback on each body. Run records every step, and Check
 * describes the state in which the last one left the world.
 */
#include "physics/our_scene.h"

#include "physics/hinge_joint.h"
#include "physics/limited_ball_joint.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>

OurScene::OurScene(const PlannedScene& plan, const CollisionMesh& ground)
{
    for (PhysicsSurface& surface : surfaces_)
        surface = {.friction = 1.0f, .bodyFriction = 0.7f, .stiffness = 0.3f, .collisionMask = 7};
    world_.surfaces = surfaces_;
    world_.collisionMesh = &ground;

    for (const PlannedBody& planned : plan.bodies)
    {
        items_.push_back(std::make_unique<Item>());
        Item& item = *items_.back();
        const Vector3& h = planned.half;
        item.shape.box.half = h;
        // The inertia of a box for a mass of one: a third of the sum of the squares of the other
        // two half sizes. A crate with half sizes of 0.5 gets 0.5 / 3, about 0.167, on each axis.
        // The mass is set separately on the body.
        item.shape.SetInertia(Vector3{h.y * h.y + h.z * h.z, h.x * h.x + h.z * h.z, h.x * h.x + h.y * h.y} *
                              (1.0f / 3.0f));
        item.push = planned.push;
        RigidBody& body = item.body;
        body.shape = &item.shape;
        body.SetMass(planned.mass);
        body.pose.SetTranslation(planned.position);
        body.linearVelocity = planned.velocity;
        body.category = body.collideMask = 1;
        if (planned.isCar)
            body.flags |= BodyFlags::NeverSleeps | BodyFlags::CarBody | BodyFlags::HeavyClass;
        else if (!planned.isBone) // a ragdoll sleeps as a whole, when its owner says so
            body.flags |= BodyFlags::MaySleep;
        // The callback finds its item through this pointer. Items are allocated one by one, so
        // their addresses stay the same while the vector grows.
        body.userData = &item;
        body.preStepCallback = [](float, void* userData)
        {
            auto& self = *static_cast<Item*>(userData);
            // Gravity is added here as a force, so it is multiplied by the mass.
            self.body.force.y -= 9.81f * self.body.mass;
            self.body.force += PushAt(self.body.Position(), self.push);
        };
        world_.AddBody(body);
        // Resting bodies are added but not enabled, so they begin the run asleep.
        if (!planned.rests)
            world_.EnableBody(body);
    }

    for (const PlannedJoint& planned : plan.joints)
    {
        // The plan's indices fit because the items were added in the order of its bodies.
        RigidBody &body1 = items_[planned.body1]->body, &body2 = items_[planned.body2]->body;
        if (planned.isHinge)
        {
            auto joint = std::make_unique<HingeJoint>();
            joint->Attach(body1, &body2);
            joint->SetAnchor(planned.anchor);
            joint->SetAxis(planned.axis);
            joint->SetReferenceRotation();
            joint->limit.loStop = -planned.limit;
            joint->limit.hiStop = planned.limit;
            joints_.push_back(std::move(joint));
            continue;
        }
        auto joint = std::make_unique<LimitedBallJoint>();
        joint->Attach(body1, &body2);
        joint->SetAnchor(planned.anchor);
        joint->SetAxis1(planned.axis);
        // The ball joints of the ragdolls have y as their first axis, so z is at right angles to
        // it.
        joint->SetAxis2({0.0f, 0.0f, 1.0f});
        joint->FinishAxes();
        for (JointLimitMotor& limit : joint->limits)
        {
            limit.loStop = -planned.limit;
            limit.hiStop = planned.limit;
        }
        joints_.push_back(std::move(joint));
    }
}

OurScene::~OurScene()
{
    // The world must forget the bodies before the items that own them are destroyed.
    for (const auto& item : items_)
        world_.RemoveBody(item->body);
}

void OurScene::Run(int steps, SceneRun& run)
{
    for (int i = 0; i < steps; ++i)
    {
        const auto start = std::chrono::steady_clock::now();
        world_.Step();
        const std::chrono::duration<float, std::micro> time = std::chrono::steady_clock::now() - start;
        run.Add({time.count(), static_cast<int>(world_.SimulatedBodies().size()),
                 static_cast<int>(world_.Contacts().size())});
    }
}

// Counts as crates the bodies that may sleep on their own, which leaves out cars and bones. In the
// pile-up these are 150 of 202 bodies.
std::string OurScene::Check() const
{
    int resting = 0, crates = 0;
    bool isFinite = true;
    for (const auto& item : items_)
    {
        const RigidBody& body = item->body;
        // Squares cannot cancel each other out, so one infinite or undefined component is enough
        // to spoil the sum.
        isFinite = isFinite && std::isfinite(LengthSq(body.Position()) + LengthSq(body.linearVelocity));
        crates += body.Has(BodyFlags::MaySleep);
        resting += body.Has(BodyFlags::MaySleep) && !body.Has(BodyFlags::Simulated);
    }
    // Stays zero if there are no contacts.
    float depth = 0.0f;
    for (const ContactPoint& contact : world_.Contacts())
        depth = std::max(depth, contact.depth);
    char text[200];
    std::snprintf(text, sizeof text, "at the end %d of %d crates rest, the deepest contact is %.2f m, %s",
                  resting, crates, depth, isFinite ? "all values are finite" : "SOME VALUES ARE NOT FINITE");
    return text;
}
