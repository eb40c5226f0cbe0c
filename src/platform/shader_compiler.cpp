#include "platform/shader_compiler.h"

// The compiler's own switch: without it, its header lacks a declaration.
#define ENABLE_HLSL
#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>
#include <spirv_cross/spirv_cross_c.h>

#include <vector>

namespace platform
{
namespace
{
constexpr int kHlslVersion = 100;

const char kDeviceBlock[] = R"(
layout(std140, binding = 2) uniform DeviceConstants
{
    vec2 pixelShift;
    int alphaCompare;
    int alphaReference;
    vec4 viewport;
};
)";

// Pixel centres are whole numbers in the game's coordinates, and half a pixel further on in OpenGL. Shifting
// by exactly half would put the edges of whole rectangles onto pixel centres, where rounding decides.
const char kVertexMain[] = R"(
#undef main
void main()
{
    effect_main();
    gl_Position = clipPosition;
    gl_Position.xy += pixelShift * gl_Position.w;
}
)";

const char kAlphaTestMain[] = R"(
#undef main
void main()
{
    effect_main();
    int alpha = int(round(clamp(pixelColour.a, 0.0, 1.0) * 255.0));
    int relation = alpha < alphaReference ? 1 : alpha == alphaReference ? 2 : 4;
    if ((alphaCompare & relation) == 0)
        discard;
}
)";

struct CompilerProcess
{
    CompilerProcess() { glslang::InitializeProcess(); }
    ~CompilerProcess() { glslang::FinalizeProcess(); }
};

std::vector<SpvId> ToSpirv(ShaderStage stage, const std::string& text, const std::string& function,
                           const std::string& fileName, std::string& error)
{
    static const CompilerProcess process;
    const EShLanguage language = stage == ShaderStage::Vertex ? EShLangVertex : EShLangFragment;
    const auto messages = static_cast<EShMessages>(EShMsgReadHlsl | EShMsgSpvRules | EShMsgHlslDX9Compatible);
    const char* source = text.c_str();
    const int length = static_cast<int>(text.size());
    const char* name = fileName.c_str();

    glslang::TShader shader(language);
    shader.setStringsWithLengthsAndNames(&source, &length, &name, 1);
    shader.setEntryPoint("main");
    shader.setSourceEntryPoint(function.c_str());
    shader.setEnvInput(glslang::EShSourceHlsl, language, glslang::EShClientOpenGL, kHlslVersion);
    shader.setEnvClient(glslang::EShClientOpenGL, glslang::EShTargetOpenGL_450);
    shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_0);
    shader.setEnvTargetHlslFunctionality1(); // keeps the names of semantics
    shader.setAutoMapLocations(true);
    shader.setAutoMapBindings(true);

    std::vector<SpvId> code;
    glslang::TProgram program;
    if (!shader.parse(GetDefaultResources(), kHlslVersion, false, messages))
        error = shader.getInfoLog();
    else if (program.addShader(&shader); !program.link(messages) || !program.mapIO())
        error = program.getInfoLog();
    else
        glslang::GlslangToSpv(*program.getIntermediate(language), code);
    return code;
}

// To the compiler, a vertex's POSITION is just another value for the pixel shader, and our main function
// reads it from there. COLOR0 and the texture coordinates always have the same locations, whichever of them a
// pixel function reads.
int VaryingLocation(const std::string& semantic)
{
    if (semantic == "COLOR" || semantic == "COLOR0")
        return 0;
    if (semantic == "COLOR1")
        return 9;
    if (semantic == "POSITION")
        return 10;
    if (semantic.rfind("TEXCOORD", 0) == 0)
        return 1 + (semantic.size() > 8 ? semantic[8] - '0' : 0);
    return -1;
}

class Translator
{
public:
    Translator(ShaderStage stage, const std::vector<SpvId>& code) : stage_(stage)
    {
        spvc_context_create(&context_);
        spvc_parsed_ir parsed = nullptr;
        spvc_context_parse_spirv(context_, code.data(), code.size(), &parsed);
        spvc_context_create_compiler(context_, SPVC_BACKEND_GLSL, parsed, SPVC_CAPTURE_MODE_TAKE_OWNERSHIP,
                                     &compiler_);
        spvc_compiler_options options = nullptr;
        spvc_compiler_create_compiler_options(compiler_, &options);
        spvc_compiler_options_set_uint(options, SPVC_COMPILER_OPTION_GLSL_VERSION, 450);
        spvc_compiler_options_set_bool(options, SPVC_COMPILER_OPTION_GLSL_ES, SPVC_FALSE);
        spvc_compiler_install_compiler_options(compiler_, options);
        spvc_compiler_create_shader_resources(compiler_, &resources_);
    }
    ~Translator() { spvc_context_destroy(context_); }
    Translator(const Translator&) = delete;
    Translator& operator=(const Translator&) = delete;

    std::string Run(std::string& error)
    {
        NumberInterface(error);
        NameConstants();
        const char* text = nullptr;
        if (spvc_compiler_compile(compiler_, &text) != SPVC_SUCCESS)
            error = spvc_context_get_last_error_string(context_);
        return text ? text : "";
    }

private:
    template <typename Visit> void ForEach(spvc_resource_type kind, Visit visit)
    {
        const spvc_reflected_resource* list = nullptr;
        size_t count = 0;
        spvc_resources_get_resource_list_for_type(resources_, kind, &list, &count);
        for (size_t i = 0; i < count; ++i)
            visit(list[i]);
    }

    std::string SemanticOf(const spvc_reflected_resource& resource) const
    {
        return spvc_compiler_get_decoration_string(compiler_, resource.id, SpvDecorationUserSemantic);
    }

    void SetLocation(const spvc_reflected_resource& resource, int (*locationOf)(const std::string&),
                     std::string& error)
    {
        const std::string semantic = SemanticOf(resource);
        const int location = locationOf(semantic);
        if (location < 0)
            error += "no input or output is called " + semantic + "\n";
        else
            spvc_compiler_set_decoration(compiler_, resource.id, SpvDecorationLocation, location);
    }

    void NumberInterface(std::string& error)
    {
        const bool vertex = stage_ == ShaderStage::Vertex;
        ForEach(SPVC_RESOURCE_TYPE_STAGE_INPUT, [&](const spvc_reflected_resource& input)
                { SetLocation(input, vertex ? VertexInputLocation : VaryingLocation, error); });
        ForEach(SPVC_RESOURCE_TYPE_STAGE_OUTPUT,
                [&](const spvc_reflected_resource& output)
                {
                    if (vertex)
                        SetLocation(output, VaryingLocation, error);
                    if (!vertex || SemanticOf(output) == "POSITION")
                        spvc_compiler_set_name(compiler_, output.id, vertex ? "clipPosition" : "pixelColour");
                });
    }

    // Both stages give their block the same name, which does not link.
    void NameConstants()
    {
        const bool vertex = stage_ == ShaderStage::Vertex;
        ForEach(SPVC_RESOURCE_TYPE_UNIFORM_BUFFER,
                [&](const spvc_reflected_resource& block)
                {
                    spvc_compiler_set_name(compiler_, block.base_type_id,
                                           vertex ? "VertexRegisters" : "PixelRegisters");
                    spvc_compiler_set_decoration(compiler_, block.id, SpvDecorationBinding,
                                                 vertex ? BLOCK_VERTEX : BLOCK_PIXEL);
                });
    }

    ShaderStage stage_;
    spvc_context context_ = nullptr;
    spvc_compiler compiler_ = nullptr;
    spvc_resources resources_ = nullptr;
};

// Wraps a main function of ours around the effect's function.
std::string Wrap(const std::string& text, const char* head, const char* tail)
{
    const size_t lineEnd = text.find('\n') + 1; // the version must stay first
    return text.substr(0, lineEnd) + head + kDeviceBlock + "#define main effect_main\n" +
           text.substr(lineEnd) + tail;
}
} // namespace

int VertexInputLocation(const std::string& semantic)
{
    const char* const names[] = {"POSITION",  "NORMAL",    "COLOR0",   "TEXCOORD0",
                                 "TEXCOORD1", "TEXCOORD2", "TEXCOORD3"};
    for (int i = 0; i < static_cast<int>(std::size(names)); ++i)
        if (semantic == names[i] || semantic + "0" == names[i])
            return i;
    return -1;
}

CompiledShader CompileHlsl(ShaderStage stage, const std::string& text, const std::string& function,
                           const std::string& fileName)
{
    CompiledShader result;
    const std::vector<SpvId> code = ToSpirv(stage, text, function, fileName, result.error);
    if (!result.error.empty())
        return result;
    const std::string translated = Translator(stage, code).Run(result.error);
    if (stage == ShaderStage::Vertex)
    {
        // Passes over the same surface compare depths, so their positions must match to the last bit.
        result.text = Wrap(translated, "invariant gl_Position;\n", kVertexMain);
        return result;
    }
    result.text = translated;
    result.alphaTestText = Wrap(translated, "", kAlphaTestMain);
    return result;
}

std::string PixelPositionVertexShader(int textureCoordinates)
{
    std::string text = "#version 450\n";
    text += kDeviceBlock;
    text += "layout(location = 0) in vec4 position;\n";
    std::string copies;
    for (int i = 0; i < textureCoordinates; ++i)
    {
        const std::string n = std::to_string(i);
        text += "layout(location = " + std::to_string(3 + i) + ") in vec2 in" + n + ";\n";
        text += "layout(location = " + std::to_string(1 + i) + ") out vec2 out" + n + ";\n";
        copies += "    out" + n + " = in" + n + ";\n";
    }
    return text +
           "void main()\n{\n"
           "    vec2 place = (position.xy - viewport.xy) / viewport.zw * 2.0 - 1.0;\n"
           "    gl_Position = vec4(place.x, -place.y, position.z, 1.0);\n"
           "    gl_Position.xy += pixelShift;\n" +
           copies + "}\n";
}
} // namespace platform
