#include "core/file.h"
#include "core/mersenne_twister.h"
#include "physics/rigid_body.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "render/texture_manager.h"
#include "support/mounted_archive.h"
#include "support/small_world.h"
#include "world/car_effects.h"
#include "world/car_light_flares.h"
#include "world/effect_sets.h"
#include "world/impact_effects.h"
#include "world/particle_manager.h"
#include "world/skid_mark.h"
#include "world/water.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{
// The effects of the data set on a meadow, with a camera behind a car. Leaves screenshots to look at.
class EffectScene : public testing::Test
{
protected:
    EffectScene()
    {
        // A fixed seed makes the particles, and with them counts and pictures, repeat from run to
        // run.
        EffectsRandom().Seed(1);
        PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
        device_.LoadShaders();
        device_->SetRenderOption(RO_CULL, CULL_COUNTER_CLOCKWISE);
        AcquireTextureManager();
        world_ = std::make_unique<SmallWorld>(*device_);
        ParticleManager::Startup();
        particles_.textures[0] = Picture("data/global/particles/", "particles.tga");
        particles_.UseShader(SHADER_PARTICLES);
        // The manager is given the address of a member, so it is shut down in the destructor,
        // before the members go.
        ParticleManager::SetMaterial(&particles_);
        marks_.textures[0] = Picture("data/Tracks/Forest/textures/", "skidmark1.tga");
        marks_.blendMode = BLEND_ALPHA;
        // Marks lie flat on the road: they blend over it, leave the depth buffer alone and show
        // from either side.
        marks_.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_TWO_SIDED;
        marks_.UseShader(SHADER_PICTURE);

        body_.shape = &shape_;
        // Half sizes around the origin: a body 1.8 m wide, 1.2 m high and 4.2 m long.
        shape_.box = {{}, {0.9f, 0.6f, 2.1f}};
        body_.SetMass(1300);
        body_.pose.SetTranslation(SmallWorld::kCar);
        camera_.farDistance = 300;
        camera_.fieldOfView = 1.28f;
        renderer_ = std::make_unique<SceneRenderer>();
        renderer_->CreateViews(1);
        renderer_->CopyEnvironment(world_->track);
        renderer_->SetDrawer(ViewStage::SkidMarks,
                             [&](SceneView& view) { SkidMark::DrawAll(marks_, *view.camera); });
        renderer_->SetDrawer(ViewStage::Flares, [&](SceneView& view) { CarLightFlares::Draw(*view.camera); });
        renderer_->SetDrawer(ViewStage::Particles,
                             [&](SceneView& view) { ParticleManager::DrawView(view.index, *view.camera); });
        // One frame before any effect, so that a test starts with a view that has already been
        // rendered from here.
        LookFrom({2.5f, 2.6f, -3});
        Draw();
    }
    ~EffectScene() override
    {
        // Takes things down from user to owner: particles and renderer, then the world, then the
        // textures, and the device once these are gone.
        ParticleManager::Shutdown();
        renderer_.reset();
        world_.reset();
        ReleaseTextureManager();
        device_->Close();
        PropertyDb::Shutdown();
    }

    // Textures are asked for by bare name, so the folder has to be set first. It stays set for
    // later lookups.
    Texture* Picture(const char* folder, const char* name)
    {
        GetTextureManager()->SetSearchDir(folder);
        return GetTextureManager()->GetTexture(1, name, 0);
    }

    void LookFrom(const Vector3& eye, const Vector3& target = SmallWorld::kCar)
    {
        // Right comes from the world's up axis and the view, and the camera's own up from those
        // two. Looking straight up or down would make the first cross product zero, so eye and
        // target must not be directly above each other.
        const Vector3 forward = Normalized(target - eye), right = Normalized(Cross({0, 1, 0}, forward));
        camera_.local.SetRow(0, right);
        camera_.local.SetRow(1, Cross(forward, right));
        camera_.local.SetRow(2, forward);
        camera_.local.SetTranslation(eye);
        camera_.world = camera_.local;
    }

    // Only a named picture is filled and saved: "burn_3" becomes pictures/effects_burn_3.png. A
    // frame without a name still goes through the renderer, which keeps the counts of drawn
    // sprites current.
    void Draw(const std::string& picture = "")
    {
        device_.FillImages(!picture.empty());
        device_->Clear(0xFF7088A8, 1, CLEAR_COLOUR);
        device_->BeginScene(1.0f);
        renderer_->RenderSingleView(camera_);
        device_->EndScene();
        if (!picture.empty())
            device_.SavePng("pictures/effects_" + picture + ".png");
    }

    // In steps of 10 ms, with a frame every fourth.
    void Run(
        float seconds, const std::function<void()>& step = [] {})
    {
        // What step emits is ticked at once, so it is 10 ms old before it can be drawn. Frames
        // fall on i = 3, 7 and so on: Run(0.04f) makes four steps and one frame.
        for (int i = 0; i < std::lround(seconds * 100); ++i)
        {
            step();
            ParticleManager::Tick(10);
            if (i % 4 == 3)
                Draw();
        }
    }

    const MountedArchive archive_;
    TestDevice device_{1280, 720, 4};
    std::unique_ptr<SmallWorld> world_;
    std::unique_ptr<SceneRenderer> renderer_;
    CameraNode camera_;
    Material particles_, marks_;
    RigidBody body_;
    BodyShape shape_;
};

TEST_F(EffectScene, TyresSmokeAndMarkTheRoad)
{
    GroundLightRecord light;
    SkidMark marks[4];
    for (SkidMark& mark : marks)
    {
        mark.colour = 0xFFFFFF;
        mark.Register();
    }
    body_.linearVelocity = {6, 0, 12};
    float time = 0;
    for (uint32_t kinds : {EFFECT_TIRE_SMOKE, EFFECT_DIRT, EFFECT_DUST, EFFECT_WATER})
    {
        // Each kind starts from the same place and slides 9 m sideways and 18 m ahead in its 1.5
        // s.
        body_.pose.SetTranslation({-6, 0.9f, -10});
        const auto slide = [&]
        {
            time += 0.01f;
            body_.pose.SetTranslation(body_.Position() + body_.linearVelocity * 0.01f);
            LookFrom(body_.Position() + Vector3{-1, 1.8f, -6}, body_.Position());
            std::array<TyreEffectContact, 4> contacts;
            for (int i = 0; i < 4; ++i)
            {
                // The wheels go round the car: front left, front right, rear right, rear left. So
                // 1 and 2 are on the right, and 0 and 1 in front.
                const float side = i == 1 || i == 2 ? 1.0f : -1.0f;
                const Vector3 wheel{side * 0.75f, -0.1f, i < 2 ? 1.3f : -1.3f};
                // The contact takes the wheel in the body's space, while the mark below needs the
                // point in the world. The light is passed by address and has to outlive the
                // contacts.
                contacts[i] = {kinds, wheel, {0, 1, 0}, 0.3f, 6, 2, 6, side, &light};
                marks[i].AddSegment(TransformPoint(wheel - Vector3{0, 0.275f, 0}, body_.pose), {0, 1, 0},
                                    {1, 0, 0}, 0.8f, 2.1f, kinds == EFFECT_DIRT ? 1 : 0);
            }
            EmitTireEffect(body_, contacts);
        };
        Run(1.5f, slide);
        Draw("tyres_" + std::to_string(kinds));
        const ParticleManager::Counts counts = ParticleManager::GetCounts(0);
        EXPECT_GT(counts.drawnSprites, 20);
        EXPECT_GT(counts.drawnSprites * 3, counts.sprites) << "the smoke stays within its budget";
        // Clears the smoke so that the next kind is counted alone, and ends the strips, which
        // would otherwise run on from here back to the start.
        ParticleManager::Reset();
        for (SkidMark& mark : marks)
            mark.EndStrip();
    }
}

TEST_F(EffectScene, ACarBurnsAndExplodes)
{
    const Vector3 engine = SmallWorld::kCar + Vector3{0, 0.3f, 1.5f};
    int lessDamaged = 0;
    for (float amount : {0.3f, 0.6f, 1.0f})
    {
        // More damage must draw more sprites than the amount before it, so the amounts have to
        // stay in rising order. The reset keeps leftovers of a weaker fire from helping the
        // stronger one.
        Run(2.0f, [&] { EmitBurn(engine, engine, {}, 0.3f, amount); });
        Draw("burn_" + std::to_string(static_cast<int>(amount * 10)));
        const int drawn = ParticleManager::GetCounts(0).drawnSprites;
        EXPECT_GT(drawn, lessDamaged) << amount;
        lessDamaged = drawn;
        ParticleManager::Reset();
    }
    LookFrom({5, 4, -9});
    Draw();
    TriggerExplosion(body_, 5000, 5, false);
    int shown = 0;
    // These are lengths, not points in time: each run continues the last, so the pictures are
    // taken 0.04, 0.24, 0.74 and 2.24 s after the blast.
    for (float until : {0.04f, 0.2f, 0.5f, 1.5f})
    {
        Run(until);
        Draw("blast_" + std::to_string(shown++));
        EXPECT_GT(ParticleManager::GetCounts(0).drawnSprites, 5) << shown;
    }
}

TEST_F(EffectScene, AHitThrowsSparksGlassAndDebris)
{
    body_.linearVelocity = {0, 0, -3};
    CollisionContact contact;
    contact.position = {0.7f, 0, -2.0f};
    contact.normal = {0, 0, 1};
    contact.velocity = {2, 0, -12};
    // An impulse of nine times the mass is a change in speed of 9 m/s.
    contact.impulse = 9 * body_.mass;
    EmitCollisionEffects(body_, contact);
    EmitGlass(true, {{0, 0.6f, -1}, {0.8f, 0.3f, 0.05f}}, body_.pose, body_.Position() + Vector3{0, 0.6f, -1},
              0.6f, {0, 1, -2}, {0, 0, -3});
    Draw("hit_0");
    // Read before any tick, so these are the particles the hit itself made. The strip of pictures
    // then follows them at 0.1 and 0.4 s.
    const ParticleManager::Counts counts = ParticleManager::GetCounts(0);
    EXPECT_GT(counts.streaks, 0) << "sparks";
    EXPECT_GT(counts.chunks, 0) << "glass and debris";
    EXPECT_GT(counts.sprites, 0) << "dust";
    Run(0.1f);
    Draw("hit_1");
    Run(0.3f);
    Draw("hit_2");
}

TEST_F(EffectScene, ExhaustFlamesAndTheRest)
{
    Matrix4 pipe;
    // At the car's rear end, 2.1 m behind its middle, a little low and to the right.
    pipe.SetTranslation(SmallWorld::kCar + Vector3{0.5f, -0.2f, -2.1f});
    LookFrom({1.5f, 1.7f, -2.5f});
    // The flames up to the jet follow without a reset, so a picture can still hold remains of the
    // effect before it.
    Run(1.0f, [&] { EmitExhaust(pipe, 0.04f, {}, 0.8f); });
    Draw("exhaust");
    Run(0.5f, [&] { EmitBackFire(pipe, 0.04f, {}, BACKFIRE); });
    Draw("backfire");
    Run(0.5f, [&] { EmitBackFire(pipe, 0.04f, {}, BACKFIRE_NITRO); });
    Draw("nitro");
    Run(0.5f, [&] { EmitJet(pipe, 0.04f, 1, {}); });
    Draw("jet");
    ParticleManager::Reset();
    Run(1.0f, [&] { EmitFireBurst(body_, 1.0f); });
    Draw("fire");
    ParticleManager::Reset();
    LookFrom({10, 3, 0}, {20, 0, 10});
    Draw();
    // Whatever falls into the lake splashes as it meets the water, and only once: spray, and a ripple.
    const int splash = 2 * Effects().waterSplash.numParticles;
    world_->track.hasWater = true;
    body_.linearVelocity = {0, -8, 0};
    // At 8 m/s a body falls 0.08 m in 10 ms. One at -0.05 was still at 0.03 a step earlier and has
    // just gone in; one at -1.0 was under already, and one at 0.1 has not arrived. The sprites are
    // not cleared in between, so the case that splashes comes last.
    for (const auto& [height, sprites] : {std::pair{0.1f, 0}, {-1.0f, 0}, {-0.05f, splash}})
    {
        body_.pose.SetTranslation({18, height, 6});
        ApplyWaterBuoyancy(body_);
        EXPECT_EQ(ParticleManager::GetCounts(0).sprites, sprites) << height;
    }
    Run(0.3f);
    Draw("splash");
}
} // namespace
