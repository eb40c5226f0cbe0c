#include "physics/scene.h"

#include "physics/hinge_joint.h"
#include "physics/picture.h"

#include <cmath>
#include <cstring>

SceneBody::SceneBody(const Vector3& half, float mass, const Vector3& position)
{
    shape.box.half = half;
    const Vector3 sq{half.x * half.x, half.y * half.y, half.z * half.z};
    shape.SetInertia(Vector3{sq.y + sq.z, sq.x + sq.z, sq.x + sq.y} * (1.0f / 3.0f));
    body.shape = &shape;
    body.SetMass(mass);
    body.pose.SetTranslation(position);
    body.category = body.collideMask = 1;
    body.userData = this;
    body.preStepCallback = [](float, void* userData)
    {
        auto& self = *static_cast<SceneBody*>(userData);
        self.body.force += self.push + Vector3{0.0f, -9.81f * self.body.mass, 0.0f};
    };
}

PhysicsScene::PhysicsScene()
{
    for (PhysicsSurface& surface : surfaces)
        surface = {.friction = 1.0f,
                   .bodyFriction = 0.6f,
                   .stiffness = 0.5f,
                   .collisionMask = 7,
                   .collisionSound = 1};
    world.surfaces = surfaces;
}

PhysicsScene::~PhysicsScene()
{
    for (const auto& body : bodies_)
        world.RemoveBody(body->body);
}

SceneBody& PhysicsScene::Add(const Vector3& half, float mass, const Vector3& position)
{
    bodies_.push_back(std::make_unique<SceneBody>(half, mass, position));
    RigidBody& body = bodies_.back()->body;
    body.flags |= BodyFlags::MaySleep;
    world.AddBody(body);
    world.EnableBody(body);
    return *bodies_.back();
}

void PhysicsScene::SetGround(const CollisionMeshSource& source)
{
    auto ground = std::make_shared<Ground>();
    ground->source = source;
    ground->mesh.Read(WriteCollisionMesh(source), "the scene's ground");
    world.collisionMesh = &ground->mesh;
    ground_ = std::move(ground);
}

void PhysicsScene::SetGroundOf(const PhysicsScene& other)
{
    ground_ = other.ground_;
    world.collisionMesh = other.world.collisionMesh;
}

void PhysicsScene::SetGround(int side, float squareSize, const std::function<float(float, float)>& height)
{
    SetGround(GroundOfSquares(side, squareSize, height));
}

void PhysicsScene::Run(float seconds)
{
    const int steps = static_cast<int>(std::lround(seconds * 100.0f));
    for (int i = 0; i < steps; ++i)
        world.Step();
}

std::string PhysicsScene::State() const
{
    std::string state;
    const auto append = [&](const auto& value)
    {
        char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        state.append(bytes, sizeof value);
    };
    for (const auto& body : bodies_)
    {
        append(body->body.pose);
        append(body->body.linearVelocity);
        append(body->body.angularVelocity);
    }
    return state;
}

bool PhysicsScene::IsFinite() const
{
    for (const auto& body : bodies_)
    {
        const RigidBody& b = body->body;
        const Vector3 sum = b.pose.Row(0) + b.pose.Row(1) + b.pose.Row(2) + b.Position() + b.linearVelocity +
                            b.angularVelocity + b.force + b.torque;
        if (!std::isfinite(sum.x + sum.y + sum.z))
            return false;
    }
    return true;
}

void PhysicsScene::Draw(const std::string& name, const Vector3& eye, const Vector3& target) const
{
    constexpr uint32_t kGround = 0xFF5A6B4F, kAwake = 0xFFF0C060, kResting = 0xFF8090A8,
                       kContact = 0xFFFF4040, kJoint = 0xFF60E0FF;
    Picture picture(960, 600, eye, target);
    const CollisionMeshSource& ground = ground_->source;
    for (const CollisionMeshSource::Triangle& triangle : ground.triangles)
        for (int i = 0; i < 3; ++i)
            picture.Line(ground.vertices[triangle.corner[i]].position,
                         ground.vertices[triangle.corner[(i + 1) % 3]].position, kGround);
    for (const auto& body : bodies_)
        picture.Box(body->shape.box, body->body.pose,
                    body->body.Has(BodyFlags::Simulated) ? kAwake : kResting);
    for (const auto& joint : joints_)
        if (joint->IsEnabled() && joint->body1 && joint->body2)
            picture.Line(joint->body1->Position(), joint->body2->Position(), kJoint);
    for (const ContactPoint& contact : world.Contacts())
        picture.Line(contact.position, contact.position + contact.normal * 0.4f, kContact);
    picture.Save(name);
}
