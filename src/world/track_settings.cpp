// What the database and the stage's scripts say about a track.
#include "core/file.h"
#include "frontend/loading_screen.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "script/script_state.h"
#include "world/track.h"

namespace
{
constexpr const char* kSurfaces = "data/global/dynamics/surfaces.ked";
constexpr const char* kTireDynamics = "Data.Physics.TireDynamics";

// The weather's own values go before those of its settings, which must have what it lacks.
struct Weather
{
    PropertyDb& entry;
    PropertyDb& settings;

    PropertyDb& TableWith(const char* key) const { return entry.HasProperty(key) ? entry : settings; }
    std::string Text(const char* key) const { return TableWith(key).GetString(key); }
};

// Names of one character or none mean that there is no such thing.
bool IsName(const std::string& text)
{
    return text.size() > 1;
}

void BuildHorizon(Sky& sky, const std::string& texture, PropertyDb& settings)
{
    constexpr const char *kRadius = "HorizonRadius", *kHeight = "HorizonHeight", *kBase = "HorizonBase";
    if (settings.HasProperty(kRadius) && settings.HasProperty(kHeight) && settings.HasProperty(kBase))
        sky.BuildHorizon(texture, settings.GetFloat(kRadius), settings.GetFloat(kHeight),
                         settings.GetFloat(kBase));
    else
        sky.BuildHorizon(texture, 12500, 4000, -1500);
}

template <typename T> MappedProperty Shared(const char* name, T& variable)
{
    return {name, PropertyCodeOf<T>(), &variable};
}

Texture* TrackTexture(const char* name)
{
    return GetTextureManager()->GetTexture(TEXTURES_TRACK, name, 0);
}
} // namespace

void Track::LoadSettings(const StageTable& table, int weather, LoadingScreen* screen, float share,
                         bool hasSunFlare)
{
    const auto advance = [&](float part)
    {
        if (screen)
            screen->Advance(share * part);
    };
    weatherIndex = weather;
    LoadSurfaces(kSurfaces, kTireDynamics, physicsSurfaces, surfaces);
    advance(0.3f);

    PropertyDb& root = *PropertyDb::GetRoot();
    const std::string trackName = "Data.Track." + table.landscape + "." + table.track;
    const std::string stageName = trackName + "." + table.stage;
    const std::string weatherName = stageName + ".Weather[" + std::to_string(weather) + "]";
    PropertyDb& trackTable = *root.GetTable(trackName);
    PropertyDb& stageTable = *root.GetTable(stageName);
    maxVisibility =
        (stageTable.HasProperty("MaxVisibility") ? stageTable : trackTable).GetFloat("MaxVisibility");
    hasWater = trackTable.HasProperty("WaterPlane") && trackTable.GetBool("WaterPlane");

    const Weather now{*root.GetTable(weatherName), *root.GetTable(weatherName + ".Settings")};
    defaultEAX = now.entry.HasProperty("DefaultEAX") ? now.entry.GetInt("DefaultEAX") : 0;
    sunBasis = LightBasis(now.TableWith("SunPosition").GetVector3("SunPosition"));
    ShareSettings(weatherName + ".Settings");

    LoadAmbientLight();
    effectMap.Load(stagePath + "data");
    const auto ramp = [&](const char* key)
    { return std::string("data/global/filters/") + now.settings.GetString(key) + ".tga"; };
    GetRenderDevice()->LoadColourRamps(ramp("LuminanceFilterAdd"), ramp("LuminanceFilterSub"));
    PropertyDb& atmosphere = *now.settings.GetTable("Atmosphere");
    const std::string colours =
        atmosphere.HasProperty("AtmosphereFile") ? atmosphere.GetString("AtmosphereFile") : "Default";
    sky.Load("data/global/atmosphere/" + colours + ".ini", -sunBasis.Row(2), sunIntensity);
    sky.LoadBox("data/global/skybox/" + now.Text("SkyDomeFile"));
    advance(0.2f);
    LoadWaterColours();
    if (const std::string flare = now.Text("FlareFile"); hasSunFlare && IsName(flare))
    {
        sunFlare.emplace("data/global/flares/" + flare);
        sunFlare->position = flarePosition;
    }
    advance(0.1f);
    BuildCubeMaps(now.Text("Reflection"), screen);
    advance(0.1f);

    // Whatever is named from here on is looked for there first.
    GetTextureManager()->SetSearchDir(stagePath + "textures/");
    GetTextureManager()->SetSecondarySearchDir(gfxSetPath + "textures/");
    if (const std::string horizon = now.Text("HorizonTexture"); IsName(horizon))
        BuildHorizon(sky, horizon, now.settings);
    advance(0.1f);
    MakeMaterials();
    advance(0.2f);
}

// From here on the database's values are the track's own, so that they can be tried out while it runs.
void Track::ShareSettings(const std::string& table)
{
    const MappedProperty rows[] = {
        Shared("SunColor", sunColor),
        Shared("AmbientColor", ambientColor),
        Shared("SpecularColor", specularColor),
        Shared("SkidmarkColor", skidmarkColor),
        Shared("ParticleColor", particleColor),
        Shared("SunPosition", sunPosition),
        Shared("FlarePosition", flarePosition),
        Shared("SkyDomeOffset", skyDomeOffset),
        Shared("SunIntensity", sunIntensity),
        Shared("AmbientIntensity", ambientIntensity),
        Shared("SpecularIntensity", specularIntensity),
        Shared("MaxOverBrighting", maxOverBrighting),
        Shared("ColorBloom", bloom.ofColours),
        Shared("BloomColor", bloom.colour),
        Shared("BloomTolerance", bloom.tolerance),
        Shared("BloomScale", bloom.scale),
        Shared("BloomIntensity", bloom.intensity),
        Shared("GlobalColorAdd", globalColorAdd),
        Shared("GlobalColorSub", globalColorSub),
        Shared("LuminanceFilterAddIntensity", luminanceFilterAddIntensity),
        Shared("LuminanceFilterSubIntensity", luminanceFilterSubIntensity),
        Shared("GlobalAddIntensity", globalAddIntensity),
        Shared("GlobalSubIntensity", globalSubIntensity),
        Shared("HorizonOffset", horizonOffset),
        kMappedEnd,
    };
    settingsTable_.emplace(table, rows, nullptr);
    skidmarkColor.w = particleColor.w = ambientColor.w = 1.0f;
    sunIntensity = 1.0f; // how strong the sun is lies in its colour
}

void Track::LoadAmbientLight()
{
    const std::string path = stagePath + "lighting/sh_w" + std::to_string(weatherIndex + 1) + ".ini";
    if (!KCORE::File::Exists(path))
        return;
    ScriptState script("sh");
    script.RunFile(path);
    ambientRed = script.GetGlobalVector4("r");
    ambientGreen = script.GetGlobalVector4("g");
    ambientBlue = script.GetGlobalVector4("b");
}

void Track::LoadWaterColours()
{
    const Vector4 light = specularColor * sunIntensity;
    waterColours.sunlight = {light.x, light.y, light.z};
    constexpr const char* kFile = "data/global/water/water.ked";
    if (!KCORE::File::Exists(kFile))
        return;
    ScriptState script("water");
    script.RunFile(kFile);
    waterColours.down = script.GetGlobal("WaterColorMin").ToVector3();
    waterColours.level = script.GetGlobal("WaterColorMax").ToVector3();
    waterColours.background = script.GetGlobalVector2("WaterBackground");
    waterColours.variance = script.GetGlobalVector2("WaterVariance");
}

void Track::MakeMaterials()
{
    skidMaterial.textures[0] = TrackTexture("skidmark1.tga");
    skidMaterial.blendMode = BLEND_ALPHA;
    skidMaterial.alphaReference = 4;
    skidMaterial.flags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE;
    skidMaterial.UseShader(SHADER_PICTURE);
    particleMaterial.textures[0] = TrackTexture("data/global/particles/particles.tga");
    wireMaterial.textures[0] = TrackTexture("powerline_alpha.tga");
    wireMaterial.blendMode = BLEND_ALPHA;
    wireMaterial.alphaReference = 4;
    wireMaterial.flags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE | MATERIAL_TWO_SIDED;
    waterMaterial.name = "WorldWater";
    waterMaterial.textures[0] = waterMaterial.textures[1] =
        TrackTexture("data/global/water/water_normal.tga");
    waterMaterial.textures[2] = waterMaterial.textures[3] = cubeMaps[2].get();
    waterMaterial.blendMode = BLEND_PREMULTIPLIED;
    waterMaterial.flags = MATERIAL_NO_DEPTH_WRITE;
    waterMaterial.UseShader(SHADER_WATER);
}
