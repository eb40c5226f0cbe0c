#pragma once

#include "render/resources.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The engine's numbers for pixel formats; data files and callers use them.
enum TextureFormat
{
    FORMAT_NONE = 0,
    FORMAT_BACK_BUFFER = 1,
    FORMAT_P8 = 2,
    FORMAT_X1R5G5B5 = 3,
    FORMAT_R5G6B5 = 4,
    FORMAT_R8G8B8 = 5,
    FORMAT_X8R8G8B8 = 6,
    FORMAT_DXT1 = 11,
    FORMAT_DXT2 = 12,
    FORMAT_DXT3 = 13,
    FORMAT_DXT4 = 14,
    FORMAT_DXT5 = 15,
    FORMAT_A1R5G5B5 = 16,
    FORMAT_A4R4G4B4 = 17,
    FORMAT_A8R8G8B8 = 18,
    FORMAT_A8 = 19,
};

enum TextureFlags : uint32_t
{
    // Bits 0 and 1 say how the texture quality shrinks it: normally with 0
    TEXTURE_SIZE_CLASS = 0x3,
    TEXTURE_SHRINKS_MORE = 0x1,
    TEXTURE_FULL_SIZE = 0x2,
    TEXTURE_SIZE_LIMIT = 0x3, // only down to the limit
    TEXTURE_ONE_LEVEL = 0x4,  // and no forced power of two
    TEXTURE_32_BIT = 0x8,
    TEXTURE_UNCOMPRESSED = 0x10,
    TEXTURE_COMPRESSED = 0x20,
    TEXTURE_ANY_SIZE = 0x800,

    TEXTURE_ON_SCREEN = TEXTURE_FULL_SIZE | TEXTURE_ONE_LEVEL, // drawn pixel for pixel
};

struct PixelRect
{
    int left = 0, top = 0, right = 0, bottom = 0;
};

struct LockedRect
{
    int pitch = 0;
    std::byte* pixels = nullptr;
};

namespace platform
{
class GlTexture;
}

// A named texture. It may exist before its file is loaded: a material loads it when
// it is first used. Pixels are written into plain memory and reach the device when
// they are unlocked.
class Texture : public std::enable_shared_from_this<Texture>
{
public:
    enum Kind
    {
        NOTHING = 0,
        DEPTH = 1,
        PLAIN = 2,
        CUBE = 4,
    };
    enum State : uint32_t
    {
        CREATED = 0x1,
        LOST = 0x2,
        HAS_CONTENTS = 0x4,
    };

    explicit Texture(std::string name = "", uint32_t flags = 0);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    // Converts pixels into a level, smaller or larger as needed; null means the whole level.
    bool LoadLevelFromMemory(int face, int level, const PixelRect* destination, const void* pixels,
                             int format, int pitch, const PixelRect& source);
    // The same from ARGB words, which it may take for its own work.
    bool LoadLevel(int face, int level, const PixelRect* destination, std::vector<uint32_t> argb,
                   int sourceWidth, int sourceHeight);
    // One rectangle at a time, to be written whole: its old contents are not handed out.
    bool LockRect(int face, int level, LockedRect& locked, const PixelRect* rect = nullptr);
    void UnlockRect(int face, int level);
    // The same picture from a texture of the same size and format.
    void UpdateFrom(const Texture& source);

    // The device's part. Memory for the kind, size, levels and format that are set;
    // `keepsBlocks` when compressed blocks will be written as they are.
    bool Create(bool keepsBlocks = false);
    void Release();
    void FillLowerLevels();
    platform::GlTexture* Memory() const { return memory_.get(); }

    std::string name;
    int kind = NOTHING;
    int format = FORMAT_NONE;
    uint32_t state = 0;
    uint32_t flags = 0;
    int sequenceNumber = 0; // place in the list of all textures, from 1: the render queue sorts by it
    int width = 0;
    int height = 0;
    int levels = 0;
    uint32_t usage = 0;
    int pool = POOL_MANAGED;
    bool loadTried = false; // a file is asked for once

private:
    PixelRect LevelRect(int level) const;
    void Write(int face, int level, const PixelRect& rect, const std::byte* pixels, int pitch);

    std::unique_ptr<platform::GlTexture> memory_;
    std::vector<std::byte> pixels_; // of the locked rectangle, or of the whole POOL_SYSTEM texture
    PixelRect lockedRect_;
    bool isLocked_ = false;
    bool keepsBlocks_ = false;
};
