#pragma once

#include "render/material.h"
#include "render/render_device.h"

#include <string>
#include <vector>

class Image;

// A full-screen image, cut into textures of a size that the device supports.
class TiledPicture
{
public:
    // If the file is missing or cannot be read, the image is empty and draws nothing.
    void Load(const std::string& fileName, bool compressed = false);
    void Reload(const Image& image);
    void Release() { tiles_.clear(); }
    bool IsLoaded() const { return !tiles_.empty(); }

    void Draw(float alpha);             // fades to black
    void DrawColoured(uint32_t colour); // ARGB; blends with what is behind if alpha is below 255

private:
    struct Tile
    {
        TextureRef texture;
        Material material;
        float left, top, right, bottom; // in screen pixels
        float u0, v0, u1, v1;
    };

    void Build(Image image, uint32_t textureFlags);
    void DrawTiles(uint32_t colour, uint32_t blendMode);

    std::vector<Tile> tiles_;
};
