#pragma once

#include "core/maths.h"
#include "render/effect.h"
#include "render/shader.h"

#include <memory>
#include <span>

class DrawContext;

// The "Default" class: uploads the material's state, textures and parameters, and nothing per surface. The
// other classes add constants of their own.
class EffectShader : public Shader
{
public:
    EffectShader(DrawContext& context, std::unique_ptr<Effect> effect);

    int Begin(Material& material) override;
    void BeginPass(int pass) override;
    void End() override;
    void Draw(Surface* surface, uint32_t drawWord) override;

protected:
    virtual void OnBegin() {}
    virtual void OnDraw(const Surface& /*surface*/, uint32_t /*drawWord*/) {}

    DrawContext& context_;

private:
    void SetParameters(const Material& material);
    void SetParameter(const char* name, std::span<const Vector4> values);

    std::unique_ptr<Effect> effect_;
};

// Creates a shader of the named class. An unknown name gives the default one.
std::unique_ptr<Shader> MakeShader(const std::string& className, DrawContext& context,
                                   std::unique_ptr<Effect> effect);

// For up to 32 bones.
void UploadBones(DrawContext& context, int count, const Matrix4* matrices);
