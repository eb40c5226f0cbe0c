#include "render/lights.h"

#include "render/shader_constants.h"

namespace
{
// The constant and linear spherical harmonics, sqrt(1 / 4 pi) and sqrt(3 / 4 pi). The latter is multiplied by
// 2/3, for the light that a surface gathers over its hemisphere.
constexpr float kBand0 = 0.2820948f;
constexpr float kBand1 = 0.3257354f;

Vector4 Scaled(const Vector4& v, float s)
{
    return {v.x * s, v.y * s, v.z * s, v.w * s};
}
} // namespace

void Lights::SetSun(const Vector3& direction, const Vector3& colour)
{
    sunDirection_ = direction;
    sunColour_ = {colour.x, colour.y, colour.z, 1.0f};
}

void Lights::SetAmbient(const Vector3& base, float scale, const Vector4& red, const Vector4& green,
                        const Vector4& blue)
{
    ambientBase_ = {base.x * base.x, base.y * base.y, base.z * base.z, 1.0f};
    const Vector4* const channels[] = {&red, &green, &blue};
    for (int i = 0; i < 3; ++i)
    {
        const Vector4& c = *channels[i];
        ambient_[i] = {kBand1 * scale * c.w, kBand1 * scale * c.y, kBand1 * scale * c.z,
                       kBand0 * scale * c.x};
    }
}

void Lights::Upload(uint32_t drawWord, ShaderConstants& constants) const
{
    const float ambient = ((drawWord >> 16) & 0xFF) / 255.0f;
    const float sun = (drawWord >> 24) / 255.0f;
    const float base[] = {ambientBase_.x, ambientBase_.y, ambientBase_.z};
    Vector4 registers[7];
    for (int i = 0; i < 3; ++i)
    {
        registers[1 + i] = Scaled(ambient_[i], ambient);
        registers[1 + i].w += base[i];
    }
    registers[4] = {-sunDirection_.x, -sunDirection_.y, -sunDirection_.z, 0.0f};
    registers[5] = Scaled(sunColour_, sun);
    registers[6] = Scaled(secondary_, sun);
    constants.vertex.Set(16, registers);
    constants.pixel.Set(2, registers[5]);
}
