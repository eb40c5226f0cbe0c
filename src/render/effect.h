#pragma once

#include "platform/gl_pipeline.h"
#include "render/effect_source.h"

#include <memory>
#include <string>
#include <vector>

namespace platform
{
class GlProgram;
}

// A compiled effect file.
class Effect
{
public:
    // A fault in the file ends the program with the compiler's message.
    Effect(std::string text, const std::string& fileName);
    ~Effect();

    int PassCount() const { return static_cast<int>(passes_.size()); }
    const platform::GlProgram& Program(int pass, bool alphaTest) const;
    const EffectSource& Source() const { return source_; }

    // Null if the file names an unknown vertex format.
    platform::GlVertexLayout* Layout() const { return layout_.get(); }

private:
    struct Pass
    {
        std::unique_ptr<platform::GlProgram> program;
        std::unique_ptr<platform::GlProgram> alphaTestProgram;
    };

    Pass Compile(const EffectPass& pass, const std::string& fileName) const;

    EffectSource source_;
    std::vector<Pass> passes_;
    std::unique_ptr<platform::GlVertexLayout> layout_;
};
