/*
 * Declares the parser that fills an EffectSource from its text. The source's constructor runs it
 * on itself, and friendship lets it reach the source's private parts. Its methods share one token
 * list and the source being filled instead of passing results along.
 */
#pragma once

#include "render/effect_source.h"

#include <string>
#include <vector>

// Splits an effect file into its parts and reads those that are not HLSL.
class EffectParser
{
public:
    explicit EffectParser(EffectSource& source);
    void Run();

private:
    struct Token
    {
        std::string text; // strings include their quotes
        size_t begin, end;
    };

    void Tokenize();
    void SkipComment(size_t& at, const char* end) const;
    void ReadDirective(size_t begin, size_t end);
    size_t EndOfString(size_t begin) const;
    int LineOf(size_t place) const;
    size_t EndOfPart(size_t first) const;
    void ReadPart(size_t first, size_t end);

    void ReadTexture();
    void ReadString();
    void ReadSampler();
    void ReadSamplerState(EffectSampler& sampler);
    void ReadTechnique();
    void ReadPass();
    std::string ReadCompiledFunction();
    void ReadParameter();

    const std::string& Next();
    const std::string& Peek() const;
    void Expect(const std::string& text);
    int ReadNumber(const std::string& text) const;
    int TextureNumber(const std::string& name) const;
    // Does not return, so a caller with a return value needs no return statement after it.
    [[noreturn]] void Refuse(const std::string& expected) const;

    // Borrowed, not owned: the parser must not outlive the source that creates it.
    EffectSource& source_;
    std::vector<Token> tokens_;
    size_t at_ = 0;
    int freeVertexRegister_;
    int freePixelRegister_;
};
