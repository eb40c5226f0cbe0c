#include "world/track.h"

#include "render/render_device.h"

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

void SetCurrentTrack(Track* track)
{
    currentTrack = track;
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
