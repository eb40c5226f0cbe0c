#pragma once

#include "render/model.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

// The materials of one car. Its models share those of the same name.
class CarMaterials
{
public:
    struct Look
    {
        std::string folder; // the car's files, with a slash at the end
        int skin = 1;
        bool isComputerDriver = false; // they have skins of their own
        int tyreSkin = 1;
    };

    // What damage looks like, and how things shine. Before all models.
    void Load(const Look& look);
    // For the models. A name alone decides whether something is glass or a lamp.
    Material* Make(const MaterialDescription& description);

    Material* Find(std::string_view name);
    Material& Require(std::string_view name); // ends the program without it

    void AttachEnvironmentMaps(Texture* first, Texture* second);

    bool ShowGhost(bool isGhost); // false when nothing changed

    std::deque<Material> all;
    std::vector<Material*> paint;
    std::vector<Material*> reflective; // paint and glass: the surroundings show in them
    std::vector<Material*> dull;       // all else, which reflects only with the better shaders
    Material shadow;                   // of the car, straight below it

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
    std::vector<Solid> solid_; // how they are when the car is no ghost; while it is one
};
