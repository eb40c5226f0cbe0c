#include "render/effect_parser.h"

#include "core/path_name.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

using platform::Filter;

namespace
{
// Above all registers that the device sets.
constexpr int kFirstOwnVertexRegister = 200;
constexpr int kFirstOwnPixelRegister = 16;
constexpr int kTextures = 4;

bool IsWordCharacter(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

bool StartsWith(const std::string& text, const char* start)
{
    return text.rfind(start, 0) == 0;
}

// A matrix takes one register per column.
int RegistersOf(const std::string& type)
{
    if (type == "matrix")
        return 4;
    const size_t times = type.find('x');
    return times == std::string::npos ? 1 : type[times + 1] - '0';
}
} // namespace

EffectParser::EffectParser(EffectSource& source)
    : source_(source), freeVertexRegister_(kFirstOwnVertexRegister),
      freePixelRegister_(kFirstOwnPixelRegister)
{
}

void EffectParser::Run()
{
    Tokenize();
    for (size_t first = 0; first < tokens_.size();)
    {
        const size_t end = EndOfPart(first);
        ReadPart(first, end);
        first = end;
    }
    if (source_.passes.empty())
        throw EffectError("there is no technique with a pass");
}

void EffectParser::SkipComment(size_t& at, const char* end) const
{
    at = std::min(source_.text_.size(), source_.text_.find(end, at));
}

void EffectParser::Tokenize()
{
    const std::string& text = source_.text_;
    for (size_t at = 0; at < text.size();)
    {
        const size_t begin = at;
        if (text.compare(at, 2, "//") == 0)
            SkipComment(at, "\n");
        else if (text.compare(at, 2, "/*") == 0)
            SkipComment(at, "*/"), at = std::min(text.size(), at + 2);
        else if (text[at] == '#')
            SkipComment(at, "\n"), ReadDirective(begin, at);
        else if (text[at] == '"')
            at = EndOfString(at);
        else if (IsWordCharacter(text[at]))
            while (at < text.size() && IsWordCharacter(text[at]))
                ++at;
        else
            ++at;
        const bool isComment = text[begin] == '#' || (text[begin] == '/' && at > begin + 1);
        if (!isComment && !std::isspace(static_cast<unsigned char>(text[begin])))
            tokens_.push_back({text.substr(begin, at - begin), begin, at});
    }
}

// A macro counts as a part, since it may refer to others. All other directives are left to the compiler.
void EffectParser::ReadDirective(size_t begin, size_t end)
{
    EffectSource::Part part{"", begin, end, {}, true};
    const std::string& text = source_.text_;
    for (size_t at = begin; at < end; ++at)
        if (IsWordCharacter(text[at]))
        {
            const size_t first = at;
            while (at < end && IsWordCharacter(text[at]))
                ++at;
            part.words.push_back(text.substr(first, at - first));
        }
    if (part.words.size() < 2 || part.words[0] != "define")
        return;
    part.name = part.words[1];
    source_.parts_.push_back(std::move(part));
}

size_t EffectParser::EndOfString(size_t begin) const
{
    const size_t end = source_.text_.find('"', begin + 1);
    if (end == std::string::npos)
        throw EffectError("line " + std::to_string(LineOf(begin)) + ": the text in quotes has no end");
    return end + 1;
}

int EffectParser::LineOf(size_t place) const
{
    return static_cast<int>(
        1 + std::count(source_.text_.begin(), source_.text_.begin() + static_cast<ptrdiff_t>(place), '\n'));
}

// At the next semicolon outside brackets, or at the end of a block that needs none.
size_t EffectParser::EndOfPart(size_t first) const
{
    int depth = 0;
    bool isFunction = false;
    for (size_t i = first; i < tokens_.size(); ++i)
    {
        const std::string& text = tokens_[i].text;
        if (text == "{" || text == "(")
            ++depth;
        else if (text == "}" || text == ")")
            --depth;
        if (depth != 0)
            continue;
        isFunction |= text == ")" && tokens_[std::min(i + 1, tokens_.size() - 1)].text != "=";
        const bool blockEnds = text == "}" && (isFunction || tokens_[first].text == "technique");
        if (text == ";" || blockEnds)
            return i + 1;
    }
    return tokens_.size();
}

void EffectParser::ReadPart(size_t first, size_t end)
{
    at_ = first;
    const std::string kind = tokens_[first].text;
    EffectSource::Part part{"", tokens_[first].begin, tokens_[end - 1].end, {}, false};
    for (size_t i = first; i < end; ++i)
        part.words.push_back(tokens_[i].text);
    part.name = part.words.size() > 1 ? part.words[1] : "";

    const auto find = [&part](const char* word) { return std::ranges::find(part.words, word); };
    const bool hasValue = find("=") < find("("); // default arguments of a function have one, too
    if (kind == "texture")
        ReadTexture();
    else if (kind == "string")
        ReadString();
    else if (StartsWith(kind, "sampler"))
        ReadSampler();
    else if (kind == "technique")
        ReadTechnique();
    else if (hasValue || kind == "static" || find("{") != part.words.end())
        part.isHlsl = true;
    else
        ReadParameter();

    if (part.isHlsl && hasValue)
    {
        // The compiler accepts initial values only for true constants.
        part.name = *(std::min(find("="), find("[")) - 1);
        part.prefix = kind == "static" ? "" : kind == "const" ? "static " : "static const ";
    }
    else if (kind == "static" && part.words.size() > 2) // static float4 Function()
        part.name = part.words[2];
    source_.parts_.push_back(std::move(part));
}

void EffectParser::ReadTexture()
{
    Expect("texture");
    source_.textures |= 1u << TextureNumber(Next());
    Expect(";");
}

void EffectParser::ReadString()
{
    Expect("string");
    const std::string name = Next();
    Expect("=");
    const std::string value = Next();
    if (name == "inputStreamFormat" && value.size() >= 2)
        source_.inputStreamFormat = value.substr(1, value.size() - 2);
}

// sampler2D Name = sampler_state { Texture = <Tex0>; AddressU = Clamp; };
void EffectParser::ReadSampler()
{
    EffectSampler sampler;
    sampler.type = Next();
    if (sampler.type == "sampler")
        sampler.type = "sampler2D";
    sampler.name = Next();
    Expect("=");
    Expect("sampler_state");
    Expect("{");
    while (Peek() != "}")
        ReadSamplerState(sampler);
    sampler.unit = sampler.texture;
    source_.samplers.push_back(sampler);
}

void EffectParser::ReadSamplerState(EffectSampler& sampler)
{
    const std::string state = ToLower(Next());
    Expect("=");
    const bool inBrackets = Peek() == "<" || Peek() == "(";
    if (inBrackets)
        Next();
    const std::string written = Next();
    const std::string value = ToLower(written);

    const auto isClamp = [&]
    {
        if (value != "clamp" && value != "wrap")
            Refuse("Clamp or Wrap");
        return value == "clamp";
    };
    const auto filter = [&]
    {
        if (value != "none" && value != "point" && value != "linear")
            Refuse("None, Point or Linear");
        return value == "none" ? Filter::None : value == "point" ? Filter::Point : Filter::Linear;
    };
    if (state == "texture")
        sampler.texture = TextureNumber(written);
    else if (state == "addressu")
        sampler.clampU = isClamp();
    else if (state == "addressv")
        sampler.clampV = isClamp();
    else if (state == "minfilter")
        sampler.smaller = filter();
    else if (state == "magfilter")
        sampler.larger = filter();
    else if (state == "mipfilter")
        sampler.levels = filter();
    else
        Refuse("Texture, AddressU, AddressV, MinFilter, MagFilter or MipFilter");
    if (inBrackets)
        Next();
    Expect(";");
}

void EffectParser::ReadTechnique()
{
    Expect("technique");
    if (Peek() != "{")
        Next(); // its name
    Expect("{");
    // Further techniques are fallbacks for weaker cards.
    const bool isFirst = source_.passes.empty();
    while (isFirst && Peek() != "}")
        ReadPass();
}

void EffectParser::ReadPass()
{
    Expect("pass");
    if (Peek() != "{")
        Next(); // its name
    Expect("{");
    EffectPass pass;
    while (Peek() != "}")
    {
        const std::string stage = ToLower(Next());
        if (stage != "vertexshader" && stage != "pixelshader")
            Refuse("VertexShader or PixelShader");
        Expect("=");
        (stage == "vertexshader" ? pass.vertexFunction : pass.pixelFunction) = ReadCompiledFunction();
        Expect(";");
    }
    Next();
    if (pass.pixelFunction.empty())
        Refuse("a pass with a PixelShader");
    source_.passes.push_back(pass);
}

// compile vs_2_0 Function()
std::string EffectParser::ReadCompiledFunction()
{
    Expect("compile");
    Next(); // the shader model: the function is translated anyway
    const std::string function = Next();
    Expect("(");
    Expect(")");
    return function;
}

// float4x4 name[3] : register(c0);
void EffectParser::ReadParameter()
{
    EffectParameter parameter;
    const std::string type = Next();
    parameter.name = Next();
    parameter.declaration = type + " " + parameter.name;
    parameter.registers = RegistersOf(type);
    if (Peek() == "[")
    {
        Next();
        const std::string count = Next();
        parameter.declaration += "[" + count + "]";
        parameter.registers *= ReadNumber(count);
        Expect("]");
    }
    if (Peek() == ":")
    {
        Next();
        Expect("register");
        Expect("(");
        const std::string place = Next();
        if (place[0] != 'c')
            Refuse("a register like c12");
        parameter.vertexRegister = parameter.pixelRegister = ReadNumber(place.substr(1));
        parameter.belongsToDevice = true;
        Expect(")");
    }
    else
    {
        parameter.vertexRegister = freeVertexRegister_;
        parameter.pixelRegister = freePixelRegister_;
        freeVertexRegister_ += parameter.registers;
        freePixelRegister_ += parameter.registers;
    }
    Expect(";");
    source_.parameters.push_back(parameter);
}

const std::string& EffectParser::Peek() const
{
    if (at_ >= tokens_.size())
        throw EffectError("the file ends too early");
    return tokens_[at_].text;
}

const std::string& EffectParser::Next()
{
    const std::string& text = Peek();
    ++at_;
    return text;
}

void EffectParser::Expect(const std::string& text)
{
    if (Next() != text)
        Refuse(text);
}

int EffectParser::ReadNumber(const std::string& text) const
{
    if (text.empty() || !std::all_of(text.begin(), text.end(), ::isdigit))
        Refuse("a number");
    return std::atoi(text.c_str());
}

int EffectParser::TextureNumber(const std::string& name) const
{
    for (int i = 0; i < kTextures; ++i)
        if (name == "Tex" + std::to_string(i))
            return i;
    Refuse("Tex0, Tex1, Tex2 or Tex3");
}

void EffectParser::Refuse(const std::string& expected) const
{
    const Token& token = tokens_[at_ - 1];
    throw EffectError("line " + std::to_string(LineOf(token.begin)) + ": expected " + expected + ", found " +
                      token.text);
}
