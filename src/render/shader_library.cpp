#include "render/shader_library.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "core/path_name.h"
#include "render/effect_shader.h"
#include "render/render_queue.h"
#include "render/shader_numbers.h"
#include "script/script_state.h"

Shader* ShaderLibrary::Create(const std::string& className, const std::string& effectFile, int priority)
{
    for (const auto& shader : shaders_)
        if (EqualsIgnoringCase(shader->className, className) &&
            EqualsIgnoringCase(shader->effectFile, effectFile))
            return shader.get();

    const Bytes file = KCORE::File::ReadAll(effectFile);
    auto effect = std::make_unique<Effect>(
        std::string(reinterpret_cast<const char*>(file.data()), file.size()), effectFile);
    std::unique_ptr<Shader> shader = MakeShader(className, context_, std::move(effect));
    shader->className = className;
    shader->effectFile = effectFile;
    shader->priority = priority;
    shaders_.push_back(std::move(shader));
    return shaders_.back().get();
}

void ShaderLibrary::LoadList(const std::string& listFile, const std::string& directory)
{
    ScriptState script("shaders");
    script.RunFile(listFile);
    const ScriptStackGuard guard(script);
    const ScriptValueRef shaders = script.GetGlobal("Shaders");
    const int count = shaders.Length();
    constexpr int kLeast = SHADER_COLOUR + 1; // sprites, texts and lines need theirs
    if (count < kLeast || count > kMaxEntries)
        FatalError("%s: expected %d to %d shaders, found %d", listFile.c_str(), kLeast, kMaxEntries, count);

    list_.clear();
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard rowGuard(script);
        const ScriptValueRef row = ScriptValueRef::FromIndex(shaders, i);
        const std::string className = row.GetFieldString("ClassName");
        const std::string effectFile = row.GetFieldString("EffectFile");
        const Entry entry{nullptr, row.GetFieldInt("OLayer"), row.GetFieldInt("TLayer")};
        if (className.empty() || effectFile.empty())
            FatalError("%s: shader %d lacks its ClassName or EffectFile", listFile.c_str(), i - 1);
        for (int layer : {entry.opaqueLayer, entry.blendedLayer})
            if (!RenderQueue::IsForMaterials(layer))
                FatalError("%s: shader %d names layer %d, which is not for materials", listFile.c_str(),
                           i - 1, layer);
        list_.push_back(entry);
        list_.back().shader = Create(className, directory + effectFile, row.GetFieldInt("Priority"));
    }
}

const ShaderLibrary::Entry& ShaderLibrary::Find(int index) const
{
    static const Entry none;
    const auto isListed = [&](int i) { return i >= 0 && i < static_cast<int>(list_.size()); };
    return isListed(index) ? list_[index] : isListed(SHADER_PICTURE) ? list_[SHADER_PICTURE] : none;
}

Shader* ShaderLibrary::Get(int index) const
{
    return Find(index).shader;
}

int ShaderLibrary::OpaqueLayer(int index) const
{
    return Find(index).opaqueLayer;
}

int ShaderLibrary::BlendedLayer(int index) const
{
    return Find(index).blendedLayer;
}

void ShaderLibrary::Clear()
{
    list_.clear();
    shaders_.clear();
}
