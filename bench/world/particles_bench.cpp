/*
 * Draws a cloud of 8,000 particles from back to front, ordered by ParticleSorter on one side and
 * by std::sort on the other. Both sides integrate the particles, turn the camera, sort and pass
 * the sprites to the same renderer. They also share the particles and the camera angle, so each
 * call starts from the order and the angle that the previous one left, whichever side made it.
 */
#include "support/counting_device.h"
#include "support/row.h"
#include "world/particle_renderer.h"

#include <algorithm>
#include <memory>
#include <random>

namespace
{
constexpr int kParticles = 8000;

// A cloud, and a camera that orbits it, so that each frame has a different order.
class Cloud
{
public:
    Cloud()
    {
        // The fixed seed gives the same cloud in each run.
        std::mt19937 random(1);
        std::uniform_real_distribution<float> place(-12, 12);
        view_.sprites.resize(kParticles);
        for (Particle& p : view_.sprites)
        {
            p.position = {place(random), place(random), place(random)};
            p.size = 0.3f;
            // So small that the particles don't reach the end of their life during the rounds.
            p.lifeRate = 1e-6f;
        }
        // Room for all the sprites, so that filling and swapping the two vectors needs no further
        // memory.
        view_.spare.reserve(kParticles);
    }

    void DrawOurs()
    {
        IntegrateParticles(view_.sprites);
        // NextCamera updates `camera_`, which the drawing below then uses. The result is a range
        // within the sprites, not a list of its own.
        const ParticleSorter::Result order = sorter_.Sort(view_, NextCamera(), clock_, 1e9f);
        renderer_.DrawSprites(material_, std::span(view_.sprites).subspan(order.first, order.count), camera_,
                              clock_);
    }

    // The same with a comparison sort.
    void DrawByComparing()
    {
        IntegrateParticles(view_.sprites);
        const ParticleCamera& camera = NextCamera();
        entries_.clear();
        for (uint32_t i = 0; i < view_.sprites.size(); ++i)
        {
            const Particle& p = view_.sprites[i];
            // Steps back by a part of the movement: with a fraction of 0.25 and a velocity of 4,
            // by 1.
            const Vector3 position = p.position - clock_.fraction * p.velocity;
            const float depth = camera.DepthOf(position);
            const bool isAlive = p.life < 1.0f && LengthSq(position - camera.position) < 1e5f;
            uint32_t planes = FrustumPlanes::kAll;
            // A particle that fails here is missing from the sprites in all later rounds. The
            // cloud has to stay in view: its corners are at most 20.8 from the centre, and the
            // camera is 40 away.
            if (isAlive && camera.frustum.SeesSphere(position, p.size, planes))
                entries_.push_back({depth, i});
        }
        // Farthest first, so that nearer sprites are drawn over those behind them. Only the small
        // entries are moved while sorting; each particle is copied once afterwards.
        std::sort(entries_.begin(), entries_.end(),
                  [](const Entry& a, const Entry& b) { return a.depth > b.depth; });
        view_.spare.clear();
        for (const Entry& entry : entries_)
            view_.spare.push_back(view_.sprites[entry.index]);
        std::swap(view_.sprites, view_.spare);
        renderer_.DrawSprites(material_, view_.sprites, camera, clock_);
    }

private:
    struct Entry
    {
        float depth;
        uint32_t index;
    };

    const ParticleCamera& NextCamera()
    {
        constexpr float kAway = 40;
        // Grows with each call, so the two sides of one round see different angles too.
        angle_ += 1.0f;
        Matrix4 matrix;
        MatrixRotationY(matrix, angle_);
        camera_.right = matrix.Row(0);
        camera_.up = matrix.Row(1);
        camera_.forward = matrix.Row(2);
        // Moves back along the viewing direction, so the camera always looks at the centre of the
        // cloud.
        camera_.position = camera_.forward * -kAway;
        camera_.nearPoint = camera_.position + camera_.forward;
        camera_.nearDistance = 1;
        camera_.farDistance = 301;
        // The far distance less the near one, 301 - 1. These three have to agree with the 1 and
        // 301 of the projection below.
        camera_.range = 300;
        camera_.sizeScale = 500;
        matrix.SetTranslation(camera_.position);
        Matrix4 viewProjection;
        // The inverse of the camera's own matrix leads from the world into its view; the
        // projection is applied after it.
        MatrixInverseAffine(matrix, viewProjection);
        MatrixPostMultiply(viewProjection, BuildProjectionMatrix({-1, 1, -1, 1, 1, 301}));
        camera_.frustum = Frustum::FromMatrix(viewProjection);
        return camera_;
    }

    // The first member, so it exists before the renderer is built and until after that is
    // destroyed.
    CountingDevice device_;
    ParticleView view_;
    ParticleCamera camera_;
    ParticleClock clock_;
    ParticleSorter sorter_;
    ParticleRenderer renderer_;
    Material material_;
    std::vector<Entry> entries_;
    float angle_ = 0.0f;
};

const BenchRegistration particles(
    {"particles-8000", []
     {
         auto cloud = std::make_shared<Cloud>();
         return BenchRow::Sides{[cloud] { cloud->DrawOurs(); }, [cloud] { cloud->DrawByComparing(); }};
     }});
} // namespace
