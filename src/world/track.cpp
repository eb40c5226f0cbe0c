#include "world/track.h"

#include "world/dynamic_object_set.h"

#include "core/fatal_error.h"
#include "render/camera_node.h"
#include "render/render_device.h"
#include "render/texture_manager.h"

#include <vector>

namespace
{
Track* currentTrack = nullptr;

Vector3 Colour(const Vector4& v)
{
    return {v.x, v.y, v.z};
}
} // namespace

Track* GetCurrentTrack()
{
    return currentTrack;
}

StageTable StageTable::FromPath(const std::string& stagePath)
{
    // "data/Tracks/Forest/Forest1/A/": what the first two folders hold is no part of the names.
    std::vector<std::string> folders(1);
    for (const char c : stagePath)
        if (c == '/' || c == '\\')
            folders.emplace_back();
        else
            folders.back() += c;
    if (folders.size() < 6)
        FatalError("Stage path \"%s\": expected five folders, each with a slash behind it",
                   stagePath.c_str());
    return {folders[2], folders[3], folders[4]};
}

Track::Track(TrackPaths paths)
    : gfxSetPath(std::move(paths.gfxSetPath)), trackPath(std::move(paths.trackPath)),
      stagePath(std::move(paths.stagePath))
{
    // Already those that load it ask for it.
    currentTrack = this;
}

Track::~Track()
{
    if (currentTrack == this)
        currentTrack = nullptr;
    // The next place has pictures of its own.
    if (TextureManager* textures = GetTextureManager())
    {
        textures->SetSearchDir("");
        textures->SetSecondarySearchDir("");
    }
}

Matrix4 LightBasis(const Vector3& sunPosition)
{
    const Vector3 light = Normalized(-sunPosition);
    const Vector3 right = Cross({0, 1, 0}, light);
    Matrix4 basis;
    // Straight down, any direction will do.
    basis.SetRow(0, LengthSq(right) > 1e-12f ? Normalized(right) : Vector3{1, 0, 0});
    basis.SetRow(1, Cross(light, basis.Row(0)));
    basis.SetRow(2, light);
    return basis;
}

void Track::SetupFrameLighting(int views, std::span<const BloomRecord> records) const
{
    RenderDevice& device = *GetRenderDevice();
    device.SetSunLight(Normalized(-sunPosition), Colour(sunColor) * sunIntensity);
    device.SetAmbientSH(Colour(ambientColor), ambientIntensity, ambientRed, ambientGreen, ambientBlue);
    device.SetPSScale(maxOverBrighting);
    const Vector4& s = specularColor;
    device.SetVSConst22(
        {s.x * specularIntensity, s.y * specularIntensity, s.z * specularIntensity, s.w * specularIntensity});
    device.SetColourRamps(
        globalColorAdd, globalColorSub,
        {globalAddIntensity, globalSubIntensity, luminanceFilterAddIntensity, luminanceFilterSubIntensity});
    for (int i = 0; i < views; ++i)
    {
        const BloomRecord& glow = records.empty() ? bloom : records[i];
        device.SetGlow(glow.ofColours, glow.tolerance, glow.scale, glow.colour, glow.intensity);
    }
}

void Track::DrawSky(const CameraNode& camera)
{
    sky.Draw(camera, skyDomeOffset, horizonOffset);
    if (!sunFlare)
        return;
    sunFlare->position = flarePosition;
    RenderDevice& device = *GetRenderDevice();
    device.SetRenderOption(RO_ZWRITE, 0);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_ALWAYS);
    sunFlare->DrawGlow(camera);
    device.SetRenderOption(RO_ZWRITE, 1);
    device.SetRenderOption(RO_ZFUNC, ZFUNC_LESS_EQUAL);
}
