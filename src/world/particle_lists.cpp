#include "world/particle_lists.h"

#include "core/radix_sort.h"
#include "render/camera_node.h"
#include "render/render_device.h"
#include "world/particle_manager.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float kHalfTurn = std::numbers::pi_v<float>;
constexpr float kDepthSteps = 32767.0f;
constexpr size_t kMostSorted = ParticleManager::kSprites - 1;

// half the diagonal of a square relative to half its side
constexpr float kDiagonal = 1.4142f;

bool IsBesideView(const FrustumPlanes& frustum, const Vector3& point, float size)
{
    // The first two planes are near and far, which the caller has checked.
    return std::any_of(frustum.planes.begin() + 2, frustum.planes.end(),
                       [&](const FrustumPlanes::Plane& plane)
                       { return Dot(plane.normal, point) + plane.distance <= -kDiagonal * size; });
}
} // namespace

bool ParticleClock::Advance(int milliseconds)
{
    msIntoStep += milliseconds;
    const bool isDue = msIntoStep >= kStepMs;
    if (isDue)
    {
        msIntoStep -= kStepMs;
        ++tick;
    }
    toNextStep = static_cast<float>(kStepMs - msIntoStep) * 0.001f;
    fraction = toNextStep / kStep;
    return isDue;
}

ParticleClock ParticleClock::Before(int milliseconds) const
{
    ParticleClock then = *this;
    then.toNextStep += static_cast<float>(milliseconds) * 0.001f;
    then.fraction = then.toNextStep / kStep;
    return then;
}

ParticleCamera::ParticleCamera(const CameraNode& camera)
    : position(camera.world.Translation()), right(camera.world.Row(0)), up(camera.world.Row(1)),
      forward(camera.world.Row(2)), nearPoint(position + camera.nearDistance * forward),
      nearDistance(camera.nearDistance), farDistance(camera.farDistance), range(farDistance - nearDistance)
{
    const float halfScreen = static_cast<float>(GetRenderDevice()->screenWidth) * 0.5f;
    sizeScale = kHalfTurn / 2 / camera.fieldOfView * halfScreen * (2.0f / 3.0f);
    Matrix4 viewProjection;
    MatrixInverseAffine(camera.world, viewProjection);
    MatrixPostMultiply(viewProjection, BuildProjectionMatrix(camera.projection));
    frustum = Frustum::FromMatrix(viewProjection);
}

void IntegrateParticles(std::vector<Particle>& sprites)
{
    for (Particle& p : sprites)
    {
        p.life += ParticleClock::kStep * p.lifeRate;
        p.velocity = p.velocity * (static_cast<float>(p.damping) / 255.0f) + p.acceleration;
        p.angle = static_cast<uint16_t>(p.angle + p.rotation);
        p.position += p.velocity;
        p.size += static_cast<float>(p.growth) / 4096.0f;
    }
}

ParticleSorter::ParticleSorter()
{
    keys_.reserve(ParticleManager::kSprites);
    order_.reserve(ParticleManager::kSprites);
}

ParticleSorter::Result ParticleSorter::Sort(ParticleView& view, const ParticleCamera& camera,
                                            const ParticleClock& clock, float budget)
{
    keys_.clear();
    order_.clear();
    view.spare.clear();
    const float farSquare = camera.farDistance * camera.farDistance, keyScale = kDepthSteps / camera.range;
    const size_t count = std::min(view.sprites.size(), kMostSorted);
    for (size_t i = 0; i < count; ++i)
    {
        const Particle& p = view.sprites[i];
        const Vector3 position = p.position - clock.fraction * p.velocity;
        const float depth = camera.DepthOf(position);
        const bool isAlive = p.life - clock.toNextStep * p.lifeRate < 1.0f &&
                             LengthSq(position - camera.position) < farSquare &&
                             std::abs(depth) < std::min(camera.sizeScale * p.size, camera.range);
        if (!isAlive)
            continue;
        const float size = p.size - clock.fraction * static_cast<float>(p.growth) / 4096.0f;
        const int key = static_cast<int>(std::lrint(depth * keyScale));
        if (key < 0 || IsBesideView(camera.frustum, position, size))
        {
            view.spare.push_back(p);
            continue;
        }
        keys_.push_back(static_cast<uint32_t>(key));
        order_.push_back(static_cast<uint32_t>(i));
    }
    RadixSortByUInt(keys_, order_, true);

    Result result{view.spare.size(), order_.size()};
    float covered = 0.0f;
    for (size_t i = 0; i < order_.size(); ++i)
    {
        const Particle& p = view.sprites[order_[i]];
        view.spare.push_back(p);
        if (covered > budget)
            continue;
        const float distance = camera.DepthOf(p.position - clock.fraction * p.velocity) + camera.nearDistance;
        const float share = p.size / distance;
        covered += std::min(share * share, 0.5f);
        if (covered > budget)
            result.count = i;
    }
    std::swap(view.sprites, view.spare);
    return result;
}
