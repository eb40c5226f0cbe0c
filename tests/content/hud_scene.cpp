#include "hud_scene.h"

#include "race/stunts/stunt_games.h"

#include "app/button_text.h"
#include "app/palette.h"
#include "app/translator.h"
#include "core/input_manager.h"

#include <numbers>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;
constexpr const char16_t* kNames[] = {u"Jenny Piston", u"Rusty Nelson", u"Dee Railer", u"Max Impact",
                                      u"Greta Gravel", u"Otto Wreck",   u"Ivy Skid",   u"Chip Fender"};

// The track, woods and sky that the HUD must be readable on.
void DrawGround()
{
    RenderDevice& device = *GetRenderDevice();
    const float width = static_cast<float>(device.screenWidth),
                height = static_cast<float>(device.screenHeight);
    Material plain;
    plain.UseShader(16);
    device.Begin2D();
    device.SetSpriteMaterial(&plain);
    const auto quad = [&](float top, float bottom, float narrow, float wide, uint32_t upper, uint32_t lower)
    {
        const float m = width / 2;
        device.AddQuad({{m - narrow * m, top * height, 1, upper, 0, 0},
                        {m + narrow * m, top * height, 1, upper, 0, 0},
                        {m + wide * m, bottom * height, 1, lower, 0, 0},
                        {m - wide * m, bottom * height, 1, lower, 0, 0}});
    };
    quad(0, 0.42f, 1, 1, 0xFF7FA9C0, 0xFFF7D9A8);
    quad(0.36f, 0.5f, 1, 1, 0xFF2F5A45, 0xFF3F6A40);
    quad(0.48f, 1, 1, 1, 0xFF7C9A50, 0xFF5F8A40);
    quad(0.48f, 1, 0.06f, 0.95f, 0xFFA8A29A, 0xFF8B8680);
    device.End2D();
}
} // namespace

std::vector<ScreenPart> HudScene::Views(int count)
{
    const int width = GetRenderDevice()->screenWidth, height = GetRenderDevice()->screenHeight;
    if (count == 1)
        return {{0, 0, width, height}};
    if (count == 2)
        return {{0, 0, width, height / 2}, {0, height / 2, width, height / 2}};
    std::vector<ScreenPart> parts;
    for (int i = 0; i < count; ++i)
        parts.push_back({i % 2 * width / 2, i / 2 * height / 2, width / 2, height / 2});
    return parts;
}

HudData::HudData(int language)
{
    PropertyDb::LoadBinaryDatabase("data/Database/Rallion2.db");
    ReadPaletteFile("data/global/overlay/palette.act");
    Translator::ReadLanguageNames();
    Translator::Open(language);
    AcquireTextureManager();
    AcquireSpriteSheetRegistry();
    AcquireInputManager();
    GetInputManager()->Init(std::vector<std::unique_ptr<platform::GameDevice>>());
    AcquireFonts();
    GetFonts()->AddAllFonts(scripts_);
    LoadButtonGlyphs();
}

HudData::~HudData()
{
    ForgetButtonGlyphs();
    ReleaseFonts();
    GetInputManager()->Shutdown();
    ReleaseInputManager();
    ReleaseSpriteSheetRegistry();
    ReleaseTextureManager();
    BitmapFont::globalScale = 1;
    Translator::Close();
}

HudScene::HudScene(int rules, int views, int language) : data_(language)
{
    camera_.world.SetTranslation({0, 5, -45});
    race.rules = rules;
    race.splitScreen = views > 1;
    race.laps = 3;
    race.lapLength = 1100;
    race.inactivityMs = 40000;
    race.clock = 60000;
    if (rules == GR_STUNT)
    {
        stunt.traits = &kHighJump;
        race.stunt = &stunt;
    }
    for (int i = 0; i < 8; ++i)
    {
        HudRacer& racer = race.racers.emplace_back();
        racer.index = i + 1;
        racer.name = kNames[i];
        racer.carName = u"MARLIN GT";
        racer.colour = GetPaletteColour(i == 0 ? 64 : 65 + i);
        racer.isLocal = i < views;
        racer.face = i < views ? -1 : i - 1;
        racer.position = racer.order = i == 0 ? 3 : i <= 2 ? i : i + 1;
        racer.lap = 1;
        racer.lapStart = 38000;
        racer.lapProgress = 500;
        racer.lastContact = 45000;
        racer.hasMap = rules != GR_STUNT && rules != GR_TEST;
        racer.launches = rules == GR_STUNT;
        racer.topSpeed = 231;
        racer.nitro = 0.7f;
        CarState& car = racer.car;
        car.rpm = 6200;
        car.gear = 4;
        car.velocity = {0, 0, 47};
        car.damage = 0.1f * static_cast<float>(i);
        // On the circuit's long straight, or around the centre of the arena.
        MatrixRotationY(car.pose, kPi / 2 + 0.1f * static_cast<float>(i % 3));
        const float angle = static_cast<float>(i) * 0.8f;
        car.pose.SetTranslation(rules == GR_DERBY
                                    ? Vector3{std::cos(angle) * 20.0f, 0, std::sin(angle) * 20.0f}
                                    : Vector3{-30.0f + 14.0f * static_cast<float>(i), 0,
                                              -131.0f + static_cast<float>(i % 2 * 5)});
    }
    assets = std::make_unique<HudAssets>(rules, race.splitScreen);
    particles = std::make_unique<HudParticles>();
    map_ = std::make_unique<Minimap>(rules == GR_DERBY ? "data/Tracks/Arena/Arena1/A/"
                                                       : "data/Tracks/Forest/Forest1/A/");
    for (int i = 0; i < views; ++i)
    {
        huds_.push_back(std::make_unique<PlayerHud>(i + 1, *assets, effects, *particles, map_.get()));
        huds_.back()->Reset(race);
    }
}

HudScene::~HudScene() = default;

void HudScene::Run(int ms, int pictureMs)
{
    for (int end = race.clock + ms; race.clock < end;)
    {
        race.clock += pictureMs;
        effects.currentTime += static_cast<float>(pictureMs) * 0.001f;
        particles->Update(race.clock);
        GetRenderDevice()->Clear(0xFF000000, 1, CLEAR_COLOUR | CLEAR_DEPTH);
        DrawGround();
        DrawDisplays();
    }
}

void HudScene::DrawDisplays()
{
    const std::vector<ScreenPart> parts = Views(static_cast<int>(huds_.size()));
    for (size_t i = 0; i < huds_.size(); ++i)
    {
        const float shape = static_cast<float>(parts[i].width) / static_cast<float>(parts[i].height);
        camera_.projection = {.left = -0.55f * shape, .right = 0.55f * shape, .bottom = -0.55f, .top = 0.55f};
        huds_[i]->Draw(race, parts[i], &camera_);
    }
    if (race.splitScreen)
        DrawSplitScreenMinimap(*assets, race, *map_);
    ScreenCanvas screen(assets->fonts, WholeScreen());
    particles->Draw(screen);
}
