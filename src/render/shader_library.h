#pragma once

#include "render/shader.h"

#include <memory>
#include <string>
#include <vector>

class DrawContext;

// All shaders of the device, compiled once per class and effect file, and the numbered list through which
// materials refer to them.
class ShaderLibrary
{
public:
    static constexpr int kMaxEntries = 48;

    explicit ShaderLibrary(DrawContext& context) : context_(context) {}

    Shader* Create(const std::string& className, const std::string& effectFile, int priority);
    void LoadList(const std::string& listFile, const std::string& directory);

    // An index outside the list gives the default shader.
    Shader* Get(int index) const;
    int OpaqueLayer(int index) const;
    int BlendedLayer(int index) const;

    void Clear();

private:
    struct Entry
    {
        Shader* shader = nullptr;
        int opaqueLayer = 0;
        int blendedLayer = 0;
    };

    const Entry& Find(int index) const;

    DrawContext& context_;
    std::vector<std::unique_ptr<Shader>> shaders_;
    std::vector<Entry> list_;
};
