#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <string>
#include <vector>

class Image;

// A picture over the whole screen, cut into textures that the device can take.
class TiledPicture
{
public:
    // A file that is missing or cannot be read leaves the picture empty: it draws nothing.
    void Load(const std::string& fileName, bool compressed = false);
    void Reload(const Image& image);
    void Release() { tiles_.clear(); }
    bool IsLoaded() const { return !tiles_.empty(); }

    void Draw(float alpha);             // fades towards black
    void DrawColoured(uint32_t colour); // ARGB; below full alpha what lies behind shines through

private:
    struct Tile
    {
        TextureRef texture;
        Material material;
        float left, top, right, bottom; // pixels of the screen
        float u0, v0, u1, v1;
    };

    void Build(Image image, uint32_t textureFlags);
    void DrawTiles(uint32_t colour, uint32_t blendMode);

    std::vector<Tile> tiles_;
};
