#pragma once

#include "platform/gl_pipeline.h"
#include "platform/shader_compiler.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// What is wrong with an effect file, and in which line.
struct EffectError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// A constant of an effect's functions: one or more registers of 16 bytes.
struct EffectParameter
{
    std::string name;
    std::string declaration; // type, name and array size
    int registers = 1;
    // The same number in both stages when the file names it; the device fills those. The
    // others are the effect's own, and get places that the device leaves alone.
    int vertexRegister = 0;
    int pixelRegister = 0;
    bool belongsToDevice = false;
};

// How a function reads one of the material's textures. What the file says overrides
// the device's own states while the effect draws.
struct EffectSampler
{
    std::string name;
    std::string type;
    int unit = 0;
    int texture = 0; // 0 to 3
    std::optional<bool> clampU, clampV;
    std::optional<platform::Filter> smaller, larger, levels;
};

struct EffectPass
{
    std::string vertexFunction; // empty: the vertices lie in the target's pixels already
    std::string pixelFunction;
};

// An effect file, taken apart. Its functions are plain HLSL; what surrounds them
// (textures, samplers, techniques) is the effect framework's own language, which no
// compiler of shaders reads.
class EffectSource
{
public:
    // Throws an EffectError.
    explicit EffectSource(std::string text);

    // What the compiler gets for one function: the function itself and what it uses.
    std::string StageText(platform::ShaderStage stage, const std::string& function) const;

    const EffectParameter* Parameter(const std::string& name) const;

    std::string inputStreamFormat;
    uint32_t textures = 0; // bit n: the file has the texture "Tex<n>"
    std::vector<EffectParameter> parameters;
    std::vector<EffectSampler> samplers;
    std::vector<EffectPass> passes;

private:
    friend class EffectParser;

    // A struct, a function or another part at the file's outermost level.
    struct Part
    {
        std::string name;
        size_t begin, end;
        std::vector<std::string> words; // all that it mentions
        bool isHlsl;
        std::string prefix = {}; // what the compiler wants before it
    };

    std::vector<bool> PartsOf(const std::string& function) const;

    std::string text_;
    std::vector<Part> parts_;
};
