/*
 * Draws surfaces with one effect, leaving all device state to the shared context. A caller uses
 * Begin, then BeginPass for each of the passes Begin counted, Draw for the surfaces and End last.
 * Derived classes hook in through OnBegin and OnDraw.
 */
#include "render/effect_shader.h"

#include "render/draw_context.h"
#include "render/material.h"
#include "render/screen.h"

EffectShader::EffectShader(DrawContext& context, std::unique_ptr<Effect> effect)
    : context_(context), effect_(std::move(effect))
{
}

int EffectShader::Begin(Material& material)
{
    context_.UseMaterial(material);
    context_.UseEffect(*effect_, material);
    SetParameters(material);
    // Comes after the effect's own parameters, so constants that a derived class sets here are not
    // overwritten by them.
    OnBegin();
    return effect_->PassCount();
}

void EffectShader::BeginPass(int pass)
{
    context_.UsePass(pass);
}

void EffectShader::End()
{
    context_.EndEffect();
}

void EffectShader::Draw(Surface* surface, uint32_t drawWord)
{
    if (!surface)
        return;
    // Must precede the upload and the draw, so that this surface's constants are in place for it.
    OnDraw(*surface, drawWord);
    context_.transforms.Upload(context_.constants);
    context_.Draw(*surface);
}

// An effect may request three values by name: the camera's rotation, for cube maps, and two colours of the
// material.
void EffectShader::SetParameters(const Material& material)
{
    const Matrix4& camera = context_.transforms.Camera();
    Vector4 turn[4];
    // Row c takes the camera's column c, so the rotation is transposed. The camera's position is
    // left out.
    for (int c = 0; c < 3; ++c)
        turn[c] = {camera[0][c], camera[1][c], camera[2][c], 0.0f};
    turn[3] = {0.0f, 0.0f, 0.0f, camera[3][3]};
    SetParameter("mCub", turn);
    const Vector4 factor = ChannelsOf(material.colourWord);
    SetParameter("dFac", {&factor, 1});
    SetParameter("vDif", {&material.colour1, 1});
}

void EffectShader::SetParameter(const char* name, std::span<const Vector4> values)
{
    const EffectParameter* parameter = effect_->Source().Parameter(name);
    // Effects need not declare all three names. Registers that belong to the device are left
    // alone.
    if (!parameter || parameter->belongsToDevice)
        return;
    // The two stages may keep the same parameter in different registers, so both are written.
    context_.constants.vertex.Set(parameter->vertexRegister, values);
    context_.constants.pixel.Set(parameter->pixelRegister, values);
}
