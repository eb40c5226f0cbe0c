#include "vehicle/car_lights.h"

#include "core/file.h"
#include "render/render_device.h"
#include "script/script_state.h"
#include "vehicle/gearbox.h"

#include <algorithm>

void CarLights::Load(const std::string& folder, CarModel& model, const CrashGroup* body)
{
    damaged_ = model.materials.damagedLights;
    glow_ = model.materials.lightGlow;
    glowLit_ = model.materials.lightGlowLit;
    if (!KCORE::File::Exists(folder + "lights.ini"))
        return;
    ScriptState script;
    script.RunFile(folder + "lights.ini");
    const int count = script.GetGlobalInt("Count");
    const ScriptValueRef lights = script.GetGlobal("Lights");
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard guard(script);
        ReadLight(ScriptValueRef::FromIndex(lights, i), model, body);
    }
}

void CarLights::ReadLight(const ScriptValueRef& table, CarModel& model, const CrashGroup* body)
{
    CarLight& light = all.emplace_back();
    light.position = model.RequireDummy(table.GetFieldString("Position")).local.Translation();
    if (body)
        light.crashVertex = body->FindNearestVertex(light.position + model.centreOfMass);
    light.damageSpeed = table.GetFieldVector2("DamageSpeed");
    light.material = &model.materials.Require(table.GetFieldString("Material"));
    UseAsLamp(light, table.GetField("Priority").IsNil());

    const ScriptValueRef flares = table.GetField("Flares");
    light.flareCount = std::clamp(table.GetFieldInt("NumFlares"), 0, static_cast<int>(light.flares.size()));
    for (int i = 0; i < light.flareCount; ++i)
    {
        const ScriptValueRef flare = ScriptValueRef::FromIndex(flares, i + 1);
        light.flares[i] = ReadFlare(flare, model);
        light.toggles[i] = flare.GetFieldInt("Toggle");
    }
}

void CarLights::UseAsLamp(CarLight& light, bool isInFront) const
{
    Material& material = *light.material;
    light.normalTexture = material.textures[0];
    material.blendMode = BLEND_PREMULTIPLIED;
    material.UseShader(SHADER_LAMP);
    material.textures[1] = glow_;
    material.flags = (material.flags & ~MATERIAL_ALPHA_TEST) | MATERIAL_NO_DEPTH_WRITE;
    material.transparentLayer = isInFront ? 2 : 1;
}

CarLightFlare CarLights::ReadFlare(const ScriptValueRef& table, const CarModel& model)
{
    CarLightFlare flare;
    flare.orientation = model.RequireDummy(table.GetFieldString("Orientation")).local;
    MatrixOrthonormalize(flare.orientation);
    flare.node = &model.root;
    flare.size = table.GetFieldVector2("Size");
    flare.sharpness = table.GetFieldFloat("Sharpness");
    flare.minAlpha = table.GetFieldFloat("MinAlpha");
    flare.maxAlpha = table.GetFieldFloat("MaxAlpha");
    flare.mapping = table.GetFieldVector4("Mapping");
    return flare;
}

void CarLights::Update(float brake, int gear)
{
    const bool isLit[] = {true, brake > 0.5f, gear == GEAR_REVERSE};
    for (CarLight& light : all)
    {
        Material& material = *light.material;
        material.shader = GetRenderDevice()->GetShader(light.isIntact ? SHADER_LAMP : SHADER_BROKEN_LAMP);
        material.textures[0] = light.isIntact ? light.normalTexture : damaged_;
        material.textures[1] = light.isIntact ? glow_ : nullptr;
        for (int i = 0; i < light.flareCount; ++i)
        {
            const int toggle = light.toggles[i];
            if (!light.isIntact)
                light.flares[i].brightness = 0.0f;
            else if (toggle >= CarLight::ALWAYS_LIT && toggle <= CarLight::REVERSE_LIGHT)
                light.flares[i].brightness = isLit[toggle];
            // The last lamp that can be switched decides whether the glass glows.
            if (light.isIntact && (toggle == CarLight::BRAKE_LIGHT || toggle == CarLight::REVERSE_LIGHT))
                material.textures[1] = isLit[toggle] ? glowLit_ : glow_;
        }
    }
}

void CarLights::BreakDented()
{
    for (CarLight& light : all)
        if (light.crashVertex && light.crashVertex->amount > CrashVertex::kVisible)
            light.isIntact = false;
}

void CarLights::Repair()
{
    for (CarLight& light : all)
        light.isIntact = true;
}
