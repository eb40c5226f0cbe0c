#pragma once

#include "render/model.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

// A car's materials. Its models share those with the same name.
class CarMaterials
{
public:
    struct Look
    {
        std::string folder; // with the car's files; ends with a slash
        int skin = 1;
        bool isComputerDriver = false; // computer drivers have their own skins
        int tyreSkin = 1;
    };

    // Damage textures and the blob shadow. Call it before loading any model.
    void Load(const Look& look);
    // For the models. Only the name decides whether a material is glass or a lamp.
    Material* Make(const MaterialDescription& description);

    Material* Find(std::string_view name);
    Material& Require(std::string_view name); // fatal error if there is none

    void AttachEnvironmentMaps(Texture* first, Texture* second);

    bool ShowGhost(bool isGhost); // false if nothing changed

    std::deque<Material> all;
    std::vector<Material*> paint;
    std::vector<Material*> reflective; // paint and glass, which reflect the surroundings
    std::vector<Material*> dull;       // all others; they only reflect with the high-quality shaders
    Material shadow;                   // a blob straight below the car

    Texture* damagedSkin = nullptr;
    Texture* damagedLights = nullptr;
    Texture* damagedWindows = nullptr;
    Texture* lightGlow = nullptr;
    Texture* lightGlowLit = nullptr;

private:
    std::string SkinName(const char* suffix) const;
    void FetchTextures(Material& material, const MaterialDescription& description) const;
    void Sort(Material& material);

    Look look_;
    struct Solid
    {
        uint32_t shaderIndex, blendMode, flags;
    };
    std::vector<Solid> solid_; // the original settings, while the car is a ghost
};
