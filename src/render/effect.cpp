#include "render/effect.h"

#include "core/fatal_error.h"
#include "platform/gl_program.h"
#include "platform/shader_compiler.h"
#include "render/vertex_format.h"

using platform::CompiledShader;
using platform::GlProgram;
using platform::ShaderStage;

namespace
{
[[noreturn]] void Refuse(const std::string& fileName, const std::string& reason)
{
    FatalError("Failed to create effect: %s\n%s", fileName.c_str(), reason.c_str());
}

EffectSource Parse(std::string text, const std::string& fileName)
{
    try
    {
        return EffectSource(std::move(text));
    }
    catch (const EffectError& error)
    {
        Refuse(fileName, error.what());
    }
}
} // namespace

Effect::Effect(std::string text, const std::string& fileName) : source_(Parse(std::move(text), fileName))
{
    for (const EffectPass& pass : source_.passes)
        passes_.push_back(Compile(pass, fileName));
    if (const VertexFormat* format = FindVertexFormat(source_.inputStreamFormat))
        layout_ = std::make_unique<platform::GlVertexLayout>(format->elements);
}

Effect::~Effect() = default;

Effect::Pass Effect::Compile(const EffectPass& pass, const std::string& fileName) const
{
    const auto compile = [&](ShaderStage stage, const std::string& function)
    {
        CompiledShader shader =
            platform::CompileHlsl(stage, source_.StageText(stage, function), function, fileName);
        if (!shader.error.empty())
            Refuse(fileName, shader.error);
        return shader;
    };
    std::string vertexText;
    if (!pass.vertexFunction.empty())
    {
        vertexText = compile(ShaderStage::Vertex, pass.vertexFunction).text;
    }
    else
    {
        const VertexFormat* format = FindVertexFormat(source_.inputStreamFormat);
        if (!format || format->pixelPositionCoordinates == 0)
            Refuse(fileName, "a pass without a VertexShader needs vertices of PosprojTex1 or PosprojTex4");
        vertexText = platform::PixelPositionVertexShader(format->pixelPositionCoordinates);
    }
    const CompiledShader pixel = compile(ShaderStage::Pixel, pass.pixelFunction);

    const auto link = [&](const std::string& pixelText)
    {
        std::string error;
        std::unique_ptr<GlProgram> program = GlProgram::Link(vertexText, pixelText, error);
        if (!program)
            Refuse(fileName, error);
        return program;
    };
    return {link(pixel.text), link(pixel.alphaTestText)};
}

const GlProgram& Effect::Program(int pass, bool alphaTest) const
{
    return alphaTest ? *passes_[pass].alphaTestProgram : *passes_[pass].program;
}
