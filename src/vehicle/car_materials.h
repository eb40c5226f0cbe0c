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

    // Before all models.
    void Load(const Look& look);
    Material* Make(const MaterialDescription& description);

    Material* Find(std::string_view name);
    Material& Require(std::string_view name); // ends the program without it

    void AttachEnvironmentMaps(Texture* first, Texture* second);
    // How a material was when the car was new: a ghost's materials go back to it.
    struct Original
    {
        int shader;
        uint32_t blendMode, flags;
    };
    void RememberOriginals();
    const std::vector<Original>& Originals() const { return originals_; }

    std::deque<Material> all;
    std::vector<Material*> paint;      // sheet metal
    std::vector<Material*> reflective; // sheet metal and glass: the surroundings show in it
    std::vector<Material*> dull;       // all else, which reflects only where the player wants it
    Material shadow;                   // of the car, straight below it

    Texture* damagedSkin = nullptr;
    Texture* damagedLights = nullptr;
    Texture* damagedWindows = nullptr;
    Texture* lightGlow = nullptr;
    Texture* lightGlowLit = nullptr;

private:
    void ChooseTextures(Material& material, const MaterialDescription& description, bool isWindow) const;

    Look look_;
    std::vector<Original> originals_;
};
