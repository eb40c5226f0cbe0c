#pragma once

#include "render/resources.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The engine's numbers for pixel formats, as used in data files.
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
    // Bits 0 and 1 say how far a low texture quality reduces the size. 0 is the normal amount.
    TEXTURE_SIZE_CLASS = 0x3,
    TEXTURE_SHRINKS_MORE = 0x1,
    TEXTURE_FULL_SIZE = 0x2,
    TEXTURE_SIZE_LIMIT = 0x3, // only to the quality's maximum size
    TEXTURE_ONE_LEVEL = 0x4,  // and any size, not only powers of two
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

// A named texture. It can exist before its file is loaded: a material loads it when it is first drawn. Pixels
// are written to ordinary memory and uploaded when they are unlocked.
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

    // Converts pixels and scales them to a rectangle of a level; null means the whole level.
    bool LoadLevelFromMemory(int face, int level, const PixelRect* destination, const void* pixels,
                             int format, int pitch, const PixelRect& source);
    // The same for ARGB words, whose memory it may reuse.
    bool LoadLevel(int face, int level, const PixelRect* destination, std::vector<uint32_t> argb,
                   int sourceWidth, int sourceHeight);
    // Locks one rectangle at a time. All of it must be written: the old contents are not available.
    bool LockRect(int face, int level, LockedRect& locked, const PixelRect* rect = nullptr);
    void UnlockRect(int face, int level);
    // Copies the contents of a texture with the same size and format.
    void UpdateFrom(const Texture& source);

    // Allocates device memory for the current kind, size, levels and format. With `keepsBlocks`, compressed
    // blocks are stored as they are.
    bool Create(bool keepsBlocks = false);
    void Release();
    void FillLowerLevels();
    platform::GlTexture* Memory() const { return memory_.get(); }

    std::string name;
    int kind = NOTHING;
    int format = FORMAT_NONE;
    uint32_t state = 0;
    uint32_t flags = 0;
    int sequenceNumber = 0; // position in the list of all textures, from 1; the render queue sorts by it
    int width = 0;
    int height = 0;
    int levels = 0;
    uint32_t usage = 0;
    int pool = POOL_MANAGED;
    bool loadTried = false; // a file is tried only once

private:
    PixelRect LevelRect(int level) const;
    void Write(int face, int level, const PixelRect& rect, const std::byte* pixels, int pitch);

    std::unique_ptr<platform::GlTexture> memory_;
    std::vector<std::byte> pixels_; // of the locked rectangle, or of a whole POOL_SYSTEM texture
    PixelRect lockedRect_;
    bool isLocked_ = false;
    bool keepsBlocks_ = false;
};
