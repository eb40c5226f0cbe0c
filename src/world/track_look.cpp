/*
 * Loads the light and background of one stage in one weather and applies them when drawing.
 * LoadLook maps the weather's settings onto the shared weather values first, because the sky,
 * water colours, flare and cube maps after it are worked out from them. Once that is done,
 * SetupFrameLighting hands the light to the device and DrawSky draws the background; both read the
 * weather values again on each call. The texture search folders set near the end of loading stay
 * in force until the destructor empties them.
 */
#include "world/track_look.h"

#include "app/loading_progress.h"
#include "core/file.h"
#include "render/camera_node.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "script/script_state.h"
#include "world/sun_flare.h"

namespace
{
Vector3 Colour(const Vector4& v)
{
    // The fourth component is dropped; where a colour has a strength, it is passed on as a
    // separate factor.
    return {v.x, v.y, v.z};
}

// A weather's own values come before those of its settings, which must have whatever the weather lacks.
struct WeatherTables
{
    PropertyDb& entry;
    PropertyDb& settings;

    // Chosen for each key on its own, so a weather can override a single value and still take the
    // others from its settings.
    PropertyDb& TableWith(const char* key) const { return entry.HasProperty(key) ? entry : settings; }
    std::string Text(const char* key) const { return TableWith(key).GetString(key); }
};

// Names with fewer than two characters mean "none".
bool IsName(const std::string& text)
{
    return text.size() > 1;
}

void BuildHorizon(Sky& sky, const std::string& texture, PropertyDb& settings)
{
    constexpr const char *kRadius = "HorizonRadius", *kHeight = "HorizonHeight", *kBase = "HorizonBase";
    // The three values count only as a set: if even one is missing, the other two are ignored and
    // the fixed shape below is used.
    if (settings.HasProperty(kRadius) && settings.HasProperty(kHeight) && settings.HasProperty(kBase))
        sky.BuildHorizon(texture, settings.GetFloat(kRadius), settings.GetFloat(kHeight),
                         settings.GetFloat(kBase));
    else
        sky.BuildHorizon(texture, 12500, 4000, -1500);
}
} // namespace

TrackLook::TrackLook(TrackPaths paths)
    : gfxSetPath(std::move(paths.gfxSetPath)), trackPath(std::move(paths.trackPath)),
      stagePath(std::move(paths.stagePath))
{
}

TrackLook::~TrackLook()
{
    // The next stage has its own textures.
    if (TextureManager* textures = GetTextureManager())
    {
        textures->SetSearchDir("");
        textures->SetSecondarySearchDir("");
    }
}

// A sun at (0, 0, -5) gives the light (0, 0, 1), right (1, 0, 0) and up (0, 1, 0).
Matrix4 LightBasis(const Vector3& sunPosition)
{
    const Vector3 light = Normalized(-sunPosition);
    const Vector3 right = Cross({0, 1, 0}, light);
    Matrix4 basis;
    // For light from straight above, any direction will do.
    basis.SetRow(0, LengthSq(right) > 1e-12f ? Normalized(right) : Vector3{1, 0, 0});
    // Both factors have length 1 and are perpendicular, so the result needs no normalising. This
    // also holds for the substitute (1, 0, 0), as the light is then vertical.
    basis.SetRow(1, Cross(light, basis.Row(0)));
    basis.SetRow(2, light);
    return basis;
}

void TrackLook::LoadLook(const StageTable& table, int weatherNumber, LoadingProgress* progress, float share,
                         bool hasSunFlare)
{
    // The parts passed below, 0.4 and three times 0.2, add up to 1, so the whole share is used up
    // by the end.
    const auto advance = [&](float part)
    {
        if (progress)
            progress->Advance(share * part);
    };
    weatherIndex = weatherNumber;
    PropertyDb& root = *PropertyDb::GetRoot();
    const std::string settings = table.WeatherName(weatherIndex) + ".Settings";
    const WeatherTables now{*root.GetTable(table.WeatherName(weatherIndex)), *root.GetTable(settings)};
    // Fixed at load time, whereas SetupFrameLighting works out the sun's direction from the
    // weather on each call.
    sunBasis = LightBasis(now.TableWith("SunPosition").GetVector3("SunPosition"));
    // The mapping holds the address of the weather member, which is one reason why a TrackLook
    // must not be copied. Loading again destroys the old mapping before making the new one.
    sharedWeather_.emplace(settings, Weather::kFields, &weather);
    // These values are set after the mapping so that they replace whatever it brought in.
    weather.skidmarkColor.w = weather.particleColor.w = weather.ambientColor.w = 1.0f;
    weather.sunIntensity = 1.0f; // the strength of the sun is part of its colour

    LoadAmbientLight();
    const auto ramp = [&](const char* key)
    { return std::string("data/global/filters/") + now.settings.GetString(key) + ".tga"; };
    GetRenderDevice()->LoadColourRamps(ramp("LuminanceFilterAdd"), ramp("LuminanceFilterSub"));
    PropertyDb& atmosphere = *now.settings.GetTable("Atmosphere");
    const std::string colours =
        atmosphere.HasProperty("AtmosphereFile") ? atmosphere.GetString("AtmosphereFile") : "Default";
    // Row 2 is the direction in which the light travels, so its negative points towards the sun.
    sky.Load("data/global/atmosphere/" + colours + ".ini", -sunBasis.Row(2), weather.sunIntensity);
    sky.LoadBox("data/global/skybox/" + now.Text("SkyDomeFile"));
    advance(0.4f);
    LoadWaterColours();
    // An empty name or one of a single character, such as "0", leaves the stage without a flare,
    // as does a caller that doesn't ask for one.
    if (const std::string flare = now.Text("FlareFile"); hasSunFlare && IsName(flare))
    {
        sunFlare = std::make_unique<SunFlare>("data/global/flares/" + flare);
        sunFlare->position = weather.flarePosition;
    }
    advance(0.2f);
    BuildCubeMaps(now.Text("Reflection"), progress);
    advance(0.2f);

    // From here on, textures are looked for in the stage's folder first.
    GetTextureManager()->SetSearchDir(stagePath + "textures/");
    GetTextureManager()->SetSecondarySearchDir(gfxSetPath + "textures/");
    // Has to stay below the two calls above, so that the horizon's texture is looked for in those
    // folders.
    if (const std::string horizon = now.Text("HorizonTexture"); IsName(horizon))
        BuildHorizon(sky, horizon, now.settings);
    advance(0.2f);
}

void TrackLook::LoadAmbientLight()
{
    // The index counts from 0 but the files count from 1: index 0 reads sh_w1.ini. Without the
    // file, the ambient colours stay as they are, which on a first load means the defaults in the
    // class.
    const std::string path = stagePath + "lighting/sh_w" + std::to_string(weatherIndex + 1) + ".ini";
    if (!KCORE::File::Exists(path))
        return;
    ScriptState script("sh");
    script.RunFile(path);
    ambientRed = script.GetGlobalVector4("r");
    ambientGreen = script.GetGlobalVector4("g");
    ambientBlue = script.GetGlobalVector4("b");
}

void TrackLook::LoadWaterColours()
{
    // Worked out before the check for the file, so the sunlight on water follows the weather even
    // when the other water colours keep their values.
    const Vector4 light = weather.specularColor * weather.sunIntensity;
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

void TrackLook::SetupFrameLighting(int views, std::span<const BloomRecord> records) const
{
    RenderDevice& device = *GetRenderDevice();
    const Weather& now = weather;
    device.SetSunLight(Normalized(-now.sunPosition), Colour(now.sunColor) * now.sunIntensity);
    device.SetAmbientSH(Colour(now.ambientColor), now.ambientIntensity, ambientRed, ambientGreen,
                        ambientBlue);
    device.SetPSScale(now.maxOverBrighting);
    device.SetVSConst22(now.specularColor * now.specularIntensity);
    device.SetColourRamps(now.globalColorAdd, now.globalColorSub,
                          {now.globalAddIntensity, now.globalSubIntensity, now.luminanceFilterAddIntensity,
                           now.luminanceFilterSubIntensity});
    for (int i = 0; i < views; ++i)
    {
        // Records are looked up by view number, so unless the list is empty it needs at least as
        // many entries as there are views.
        const BloomRecord& glow = records.empty() ? now.bloom : records[i];
        device.SetGlow(glow.ofColours, glow.tolerance, glow.scale, glow.colour, glow.intensity);
    }
}

void TrackLook::DrawSky(const CameraNode& camera)
{
    sky.Draw(camera, weather.skyDomeOffset, weather.horizonOffset);
    if (!sunFlare)
        return;
    // Copied for each draw, so that a change to the weather after loading also moves the flare.
    sunFlare->position = weather.flarePosition;
    RenderDevice& device = *GetRenderDevice();
    device.SetRenderOption(RO_ZWRITE, 0);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_BEHIND_ALL);
    sunFlare->DrawGlow(camera);
    // Puts back fixed values, not those from before the call: whatever is drawn next finds depth
    // writing on and the less-or-equal test.
    device.SetRenderOption(RO_ZWRITE, 1);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_LESS_EQUAL);
}
