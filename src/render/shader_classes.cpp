#include "core/file.h"
#include "core/path_name.h"
#include "render/draw_context.h"
#include "render/effect_shader.h"
#include "render/screen.h"
#include "script/script_state.h"

#include <algorithm>
#include <iterator>

namespace
{
constexpr int kColourRegister = 32;
constexpr int kSecondaryLightRegister = 22;
constexpr int kMaxBones = 32;

class DefaultShader : public EffectShader
{
public:
    using EffectShader::EffectShader;

protected:
    void OnBegin() override
    {
        context_.constants.vertex.Set(kSecondaryLightRegister, context_.lights.Secondary());
    }
};

// Lit surfaces. The draw word scales ambient light and sun.
class DynamicShader final : public EffectShader
{
public:
    using EffectShader::EffectShader;

protected:
    void OnDraw(const Surface& surface, uint32_t drawWord) override
    {
        if (surface.drawConstants)
            context_.constants.vertex.Set(kColourRegister,
                                          *static_cast<const Vector4*>(surface.drawConstants));
        context_.lights.Upload(drawWord, context_.constants);
    }
};

// The draw word is the surface's colour.
class CustomColourShader final : public DefaultShader
{
public:
    using DefaultShader::DefaultShader;

protected:
    void OnBegin() override
    {
        DefaultShader::OnBegin();
        context_.constants.vertex.Set(kColourRegister, Vector4{1, 1, 1, 1});
    }
    void OnDraw(const Surface&, uint32_t colour) override
    {
        context_.constants.vertex.Set(kColourRegister, ChannelsOf(colour));
    }
};

class SkinnedShader final : public EffectShader
{
public:
    using EffectShader::EffectShader;

protected:
    void OnDraw(const Surface& surface, uint32_t drawWord) override
    {
        if (const auto* bones = static_cast<const BonePalette*>(surface.drawConstants))
            UploadBones(context_, bones->count, bones->matrices);
        context_.lights.Upload(drawWord, context_.constants);
    }
};

// Two layers of waves, each moving its own way.
class WaterShader final : public DefaultShader
{
public:
    WaterShader(DrawContext& context, std::unique_ptr<Effect> effect)
        : DefaultShader(context, std::move(effect))
    {
        constexpr char file[] = "data/global/water/water.ked";
        if (!KCORE::File::Exists(file))
            return;
        ScriptState script("water");
        script.RunFile(file);
        const ScriptStackGuard guard(script);
        const ScriptValueRef water = script.GetGlobal("water");
        scroll_[0] = water.GetFieldVector4("WaterScroll_1");
        scroll_[1] = water.GetFieldVector4("WaterScroll_2");
    }

protected:
    void OnBegin() override
    {
        DefaultShader::OnBegin();
        context_.constants.vertex.Set(64, scroll_);
    }

private:
    Vector4 scroll_[3]{
        {0.05f, 0.05f, 0.05f, 0.05f}, {0.04f, 0.04f, 0.317f, 0.0417f}, {0.5f, 0.5f, 0.5f, 0.5f}};
};

template <typename Class> std::unique_ptr<Shader> Make(DrawContext& context, std::unique_ptr<Effect> effect)
{
    return std::make_unique<Class>(context, std::move(effect));
}

struct ShaderClass
{
    const char* name;
    std::unique_ptr<Shader> (*make)(DrawContext&, std::unique_ptr<Effect>);
};

const ShaderClass kClasses[] = {
    {"Dynamic", Make<DynamicShader>},
    {"CustomColor", Make<CustomColourShader>},
    {"Skinned", Make<SkinnedShader>},
    {"Water", Make<WaterShader>},
};
} // namespace

std::unique_ptr<Shader> MakeShader(const std::string& className, DrawContext& context,
                                   std::unique_ptr<Effect> effect)
{
    const auto* found =
        std::find_if(std::begin(kClasses), std::end(kClasses),
                     [&](const ShaderClass& c) { return EqualsIgnoringCase(className, c.name); });
    return (found == std::end(kClasses) ? Make<DefaultShader> : found->make)(context, std::move(effect));
}

void UploadBones(DrawContext& context, int count, const Matrix4* matrices)
{
    // A vertex stores its bone indices as colour bytes, which arrive as 0 to 1. Multiplying by 255 x 4 gives
    // the bone's first register; the small excess keeps rounding from landing one register short.
    RegisterFile& registers = context.constants.vertex;
    registers.Set(32, Vector4{1021.8f, 1.0f, 1021.8f, 1.0f});
    Matrix4 viewProjection;
    MatrixMultiply(viewProjection, context.transforms.View(), context.transforms.Projection());
    registers.SetMatrix(33, viewProjection);
    for (int i = 0; i < std::min(count, kMaxBones); ++i)
        registers.SetMatrix(37 + 4 * i, matrices[i]);
}
