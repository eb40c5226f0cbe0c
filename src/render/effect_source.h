#pragma once

#include "platform/gl_pipeline.h"
#include "platform/shader_compiler.h"

#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// A fault in an effect file, with its line.
struct EffectError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// A constant used by an effect's functions: one or more registers of 16 bytes.
struct EffectParameter
{
    std::string name;
    std::string declaration; // type, name and array size
    int registers = 1;
    // If the file gives a register, it is the same in both stages, and the device sets it. All others belong
    // to the effect and get registers that the device does not use.
    int vertexRegister = 0;
    int pixelRegister = 0;
    bool belongsToDevice = false;
};

// How a function samples one of the material's textures. Settings in the file override the device's own.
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
    std::string vertexFunction; // empty: vertices are already in the target's pixels
    std::string pixelFunction;
};

// The parts of an effect file. Its functions are plain HLSL; the textures, samplers and techniques around
// them are in the effect framework's own language, which no shader compiler reads.
class EffectSource
{
public:
    // Throws an EffectError.
    explicit EffectSource(std::string text);

    // The compiler's input for one function: the function itself and everything it uses.
    std::string StageText(platform::ShaderStage stage, const std::string& function) const;

    const EffectParameter* Parameter(const std::string& name) const;

    std::string inputStreamFormat;
    uint32_t textures = 0; // bit n: the file declares the texture "Tex<n>"
    std::vector<EffectParameter> parameters;
    std::vector<EffectSampler> samplers;
    std::vector<EffectPass> passes;

private:
    friend class EffectParser;

    // A struct, a function or another top-level part of the file.
    struct Part
    {
        std::string name;
        size_t begin, end;
        std::vector<std::string> words; // everything it refers to
        bool isHlsl;
        std::string prefix = {}; // what the compiler needs in front of it
    };

    std::vector<bool> PartsOf(const std::string& function) const;

    std::string text_;
    std::vector<Part> parts_;
};
