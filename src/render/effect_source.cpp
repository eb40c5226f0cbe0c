/*
 * Turns a parsed effect file into compiler input for one function at a time. The constructor has
 * the parser fill the parts, parameters and samplers; StageText then selects what a function
 * needs, writes declarations with fixed registers and blanks the rest of the text.
 */
#include "render/effect_source.h"

#include "render/effect_parser.h"

#include <algorithm>

using platform::ShaderStage;

EffectSource::EffectSource(std::string text) : text_(std::move(text))
{
    EffectParser(*this).Run();
}

const EffectParameter* EffectSource::Parameter(const std::string& name) const
{
    const auto found = std::find_if(parameters.begin(), parameters.end(),
                                    [&](const EffectParameter& parameter) { return parameter.name == name; });
    // Points into the vector, so it is valid only until parameters is changed.
    return found == parameters.end() ? nullptr : &*found;
}

// The function and everything it refers to, directly or indirectly.
std::vector<bool> EffectSource::PartsOf(const std::string& function) const
{
    std::vector<bool> used(parts_.size());
    std::vector<std::string> open{function};
    // A work list: each newly used part adds its words, and words that name no part fall away.
    // Several parts with one name are all taken.
    while (!open.empty())
    {
        const std::string name = open.back();
        open.pop_back();
        for (size_t i = 0; i < parts_.size(); ++i)
        {
            // Skipping parts already used also ends the search when two parts refer to each other.
            if (used[i] || parts_[i].name != name)
                continue;
            used[i] = true;
            open.insert(open.end(), parts_[i].words.begin(), parts_[i].words.end());
        }
    }
    return used;
}

std::string EffectSource::StageText(ShaderStage stage, const std::string& function) const
{
    const std::vector<bool> used = PartsOf(function);
    const auto isUsed = [&](const std::string& name)
    {
        for (size_t i = 0; i < parts_.size(); ++i)
            if (used[i] && parts_[i].name == name)
                return true;
        return false;
    };
    // The same parameter can sort differently for the two stages, since each has its own register.
    const auto place = [&](const EffectParameter& parameter)
    { return stage == ShaderStage::Vertex ? parameter.vertexRegister : parameter.pixelRegister; };

    // The graphics driver needs the constants in the order of their offsets.
    std::vector<const EffectParameter*> constants;
    for (const EffectParameter& parameter : parameters)
        if (isUsed(parameter.name))
            constants.push_back(&parameter);
    std::sort(constants.begin(), constants.end(), [&](auto* a, auto* b) { return place(*a) < place(*b); });

    std::string result;
    for (const EffectParameter* constant : constants)
        result += constant->declaration + " : register(c" + std::to_string(place(*constant)) + ");\n";
    for (const EffectSampler& sampler : samplers)
        if (isUsed(sampler.name))
            result +=
                sampler.type + " " + sampler.name + " : register(s" + std::to_string(sampler.unit) + ");\n";

    // Everything else stays on its line, so that error messages refer to lines of the file.
    std::string body = text_;
    // Overwriting with blanks keeps the text's length, so the begin and end of the other parts
    // still fit.
    for (size_t i = 0; i < parts_.size(); ++i)
        if (!used[i] || !parts_[i].isHlsl)
            std::replace_if(
                body.begin() + parts_[i].begin, body.begin() + parts_[i].end,
                [](char c) { return c != '\n'; }, ' ');
    for (size_t i = parts_.size(); i-- > 0;) // backwards, so that earlier positions stay valid
        if (used[i])
            body.insert(parts_[i].begin, parts_[i].prefix);
    // The declarations stand before the file's text and would shift its line numbers; the
    // directive restarts the count at 1.
    return result + "#line 1\n" + body;
}
