#include "world/wire.h"

#include "core/trigonometry.h"
#include "physics/collision_mesh.h"
#include "render/camera_node.h"
#include "render/frustum.h"
#include "world/dynamic_object.h"
#include "world/sprite_strip.h"

namespace
{
constexpr float kSag = 0.75f;     // m
constexpr float kSwingsOn = 4.0f; // s after its poles have come to rest
constexpr float kHalfThickness = 0.05f;
constexpr int kLinks = Wire::kPoints + 1;
constexpr float kStepOfSettling = 0.01f;

// Length of a circular arc that sags by kSag below its chord.
float RopeLength(float span)
{
    // Height of the circle's centre above the chord; negative for spans under 1.5 m.
    const float half = span * 0.5f, above = (half * half - kSag * kSag) / (2 * kSag);
    return (above + kSag) * 2 * ArcTan(half, above);
}

// Moves the point to exactly one link's length from the end.
void Tie(Vector3& point, const Vector3& end, float linkLength)
{
    const Vector3 way = point - end;
    if (const float distance = Length(way); distance > 0.0f)
        point = end + way * (linkLength / distance);
}
} // namespace

Vector3 Wire::End::Position() const
{
    return TransformPoint(attachment, pole->body.pose);
}

Wire::Wire(const Vector3& firstPoint, const Vector3& secondPoint, const JointedObject& poleA,
           const JointedObject& poleB)
    : first{&poleA, TransformDirectionInverse(firstPoint - poleA.body.Position(), poleA.body.pose)},
      second{&poleB, TransformDirectionInverse(secondPoint - poleB.body.Position(), poleB.body.pose)},
      linkLength_(RopeLength(Length(secondPoint - firstPoint)) / kLinks),
      centre_((firstPoint + secondPoint) * 0.5f), radius_(Length(secondPoint - firstPoint) + 5.0f)
{
    Settle();
    Reset();
}

// Lets the wire drop from a straight line until it hangs still.
void Wire::Settle()
{
    constexpr int kSteps = 300;
    const Vector3 start = first.Position(), way = second.Position() - start;
    for (int i = 0; i < kPoints; ++i)
        points[i] = start + way * (static_cast<float>(i + 1) / kLinks);
    previous_ = points;
    for (int i = 0; i < kSteps; ++i)
        Step(kStepOfSettling, {});
    rest_ = points;
}

void Wire::Reset()
{
    first.isLoose = second.isLoose = false;
    points = previous_ = rest_;
    timer_ = 0.0f;
}

void Wire::Update(float stepLength, const WireGround& ground)
{
    const auto moves = [](const End& end)
    { return !end.isLoose && end.pole->body.Has(BodyFlags::Simulated); };
    if (moves(first) || moves(second))
        timer_ = kSwingsOn;
    else if (timer_ > 0.0f)
        timer_ -= stepLength;
    else
        return;
    LetGo();
    Step(stepLength, ground);
}

// It stays attached to the last pole, even if that breaks too.
void Wire::LetGo()
{
    if (first.isLoose || second.isLoose)
        return;
    if (first.pole->HasFallen())
        first.isLoose = true;
    else
        second.isLoose = second.pole->HasFallen();
}

void Wire::Step(float stepLength, const WireGround& ground)
{
    constexpr float kDamping = 0.99f;
    const bool mayFall = first.isLoose || second.isLoose;
    for (int i = 0; i < kPoints; ++i)
    {
        const float lowest = mayFall ? GroundBelow(points[i], ground) : points[i].y - 100.0f;
        Vector3 move = (points[i] - previous_[i]) * kDamping;
        move.y -= stepLength * stepLength * kGravity;
        previous_[i] = points[i];
        points[i] += move;
        points[i].y = std::max(points[i].y, lowest);
    }
    KeepLengths();
}

float Wire::GroundBelow(const Vector3& point, const WireGround& ground) const
{
    constexpr float kAbove = 0.25f, kNothing = 5.0f;
    const Vector3 origin = point + Vector3{0, kAbove, 0};
    RayQuery query;
    query.maxDistance = 1.0f;
    query.nearest = true;
    query.surfaces = ground.surfaces;
    RayHit hit;
    const bool isNear = ground.mesh && ground.mesh->CastRay(query, origin, {0, -1, 0}, &hit, CollideBodies);
    return origin.y - (isNear ? hit.distance : kNothing);
}

void Wire::KeepLengths()
{
    constexpr int kIterations = 16;
    const Vector3 firstEnd = first.Position(), secondEnd = second.Position();
    const float square = linkLength_ * linkLength_;
    for (int iteration = 0; iteration < kIterations; ++iteration)
    {
        if (!first.isLoose)
            Tie(points.front(), firstEnd, linkLength_);
        for (int i = 1; i < kPoints; ++i)
        {
            // Moves each end by half of the error, without a square root.
            const Vector3 link = points[i] - points[i - 1];
            const Vector3 correction = link * (square / (LengthSq(link) + square) - 0.5f);
            points[i - 1] -= correction;
            points[i] += correction;
        }
        if (!second.isLoose)
            Tie(points.back(), secondEnd, linkLength_);
    }
}

void Wire::DrawAll(std::span<const std::unique_ptr<Wire>> wires, Material& material, const CameraNode& camera)
{
    static SpriteStrip ribbons;
    ribbons.Clear();
    Matrix4 viewProjection;
    MatrixInverseAffine(camera.world, viewProjection);
    MatrixPostMultiply(viewProjection, BuildProjectionMatrix(camera.projection));
    const FrustumPlanes frustum = Frustum::FromMatrix(viewProjection);
    for (const std::unique_ptr<Wire>& wire : wires)
    {
        uint32_t planes = FrustumPlanes::kAll;
        if (frustum.SeesSphere(wire->centre_, wire->radius_, planes))
            wire->AddTo(ribbons);
    }
    ribbons.Draw(material);
}

void Wire::AddTo(SpriteStrip& ribbons) const
{
    constexpr float kTexture = 8.0f; // repeats of the texture per link
    std::array<SpriteVertex, 2 * (kPoints + 2)> ribbon;
    size_t next = 0;
    const auto add = [&](const Vector3& p)
    {
        const float u = next % 4 == 0 ? 0.0f : kTexture;
        ribbon[next++] = {p.x, p.y - kHalfThickness, p.z, 0xFFFFFFFF, u, 1};
        ribbon[next++] = {p.x, p.y + kHalfThickness, p.z, 0xFFFFFFFF, u, 0};
    };
    add(first.isLoose ? points.front() : first.Position());
    for (const Vector3& point : points)
        add(point);
    add(second.isLoose ? points.back() : second.Position());
    ribbons.AddRibbon(ribbon);
}
