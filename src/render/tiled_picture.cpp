#include "render/tiled_picture.h"

#include "core/file.h"
#include "render/image.h"
#include "render/texture.h"

#include <algorithm>
#include <cmath>

void TiledPicture::Load(const std::string& fileName, bool compressed)
{
    tiles_.clear();
    Image image;
    if (KCORE::File::Exists(fileName) && image.LoadTGA(fileName))
        Build(std::move(image), TEXTURE_ONE_LEVEL | 2u | (compressed ? TEXTURE_COMPRESSED : 0u));
}

void TiledPicture::Reload(const Image& image)
{
    tiles_.clear();
    Build(image, TEXTURE_ON_SCREEN | TEXTURE_32_BIT);
}

void TiledPicture::Build(Image image, uint32_t textureFlags)
{
    RenderDevice& device = *GetRenderDevice();
    image.Convert(FORMAT_X8R8G8B8);
    image.Resize(std::min(device.screenWidth, image.width), std::min(device.screenHeight, image.height));
    if (image.pixels.empty())
        return;

    int tileWidth = image.width, tileHeight = image.height;
    device.FitTextureSize(tileWidth, tileHeight, 0, textureFlags);
    // Enlarging an image interpolates between neighbouring pixels. At the edge between two tiles, the second
    // one is the next tile's first, so every tile has a copy of it.
    const int stepX = tileWidth < image.width ? tileWidth - 1 : tileWidth;
    const int stepY = tileHeight < image.height ? tileHeight - 1 : tileHeight;
    const float scaleX = static_cast<float>(device.screenWidth) / static_cast<float>(image.width);
    const float scaleY = static_cast<float>(device.screenHeight) / static_cast<float>(image.height);
    for (int y = 0; y < image.height; y += stepY)
        for (int x = 0; x < image.width; x += stepX)
        {
            Image part(std::min(tileWidth, image.width - x), std::min(tileHeight, image.height - y),
                       FORMAT_X8R8G8B8);
            Image::CopyRect(image, part.height, part, 0, 0, x, y, part.width);
            const int right = std::min(x + stepX, image.width), bottom = std::min(y + stepY, image.height);

            Tile& tile = tiles_.emplace_back();
            tile.texture = device.CreateTextureFromImage(nullptr, part, textureFlags);
            tile.material.textures[0] = tile.texture.get();
            tile.material.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0;
            tile.left = static_cast<float>(x) * scaleX;
            tile.top = static_cast<float>(y) * scaleY;
            tile.right = static_cast<float>(right) * scaleX;
            tile.bottom = static_cast<float>(bottom) * scaleY;
            tile.u0 = 0.5f / static_cast<float>(part.width);
            tile.v0 = 0.5f / static_cast<float>(part.height);
            tile.u1 = (static_cast<float>(right - x) + 0.5f) / static_cast<float>(part.width);
            tile.v1 = (static_cast<float>(bottom - y) + 0.5f) / static_cast<float>(part.height);
        }
}

void TiledPicture::DrawTiles(uint32_t colour, uint32_t blendMode)
{
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    for (Tile& tile : tiles_)
    {
        tile.material.blendMode = blendMode;
        device.SetSpriteMaterial(&tile.material);
        device.AddQuad({{tile.left, tile.top, 1.0f, colour, tile.u0, tile.v0},
                        {tile.right, tile.top, 1.0f, colour, tile.u1, tile.v0},
                        {tile.right, tile.bottom, 1.0f, colour, tile.u1, tile.v1},
                        {tile.left, tile.bottom, 1.0f, colour, tile.u0, tile.v1}});
    }
    device.End2D();
}

void TiledPicture::Draw(float alpha)
{
    DrawTiles(static_cast<uint32_t>(std::lrint(alpha * 255.0f)) * 0x01010101u, 0);
}

void TiledPicture::DrawColoured(uint32_t colour)
{
    DrawTiles(colour, colour >> 24 < 255 ? 1 : 0);
}
