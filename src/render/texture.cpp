#include "render/texture.h"

#include "platform/gl_texture.h"
#include "render/pixels.h"
#include "render/texture_format.h"

#include <algorithm>

namespace
{
// Converts pixels to ARGB words. Empty if the format cannot be converted.
std::vector<uint32_t> ReadArgb(const std::byte* pixels, int format, int pitch, const PixelRect& rect)
{
    const int width = rect.right - rect.left, height = rect.bottom - rect.top;
    if (width <= 0 || height <= 0)
        return {};
    if (IsBlockFormat(format))
        return DecodeBlocks(pixels + rect.top / 4 * pitch, format, width, height);
    std::vector<uint32_t> argb(static_cast<size_t>(width) * height);
    for (int y = 0; y < height; ++y)
    {
        const std::byte* row =
            pixels + static_cast<size_t>(rect.top + y) * pitch + RowBytes(format, rect.left);
        if (!RowToArgb(row, format, nullptr, std::span(argb).subspan(static_cast<size_t>(y) * width, width)))
            return {};
    }
    return argb;
}
} // namespace

Texture::Texture(std::string textureName, uint32_t textureFlags)
    : name(std::move(textureName)), flags(textureFlags)
{
}

Texture::~Texture() = default;

bool Texture::Create(bool keepsBlocks)
{
    memory_.reset();
    isLocked_ = false;
    keepsBlocks_ = keepsBlocks;
    state = (state | CREATED) & ~(HAS_CONTENTS | LOST);
    if (levels == 0)
        levels = LevelsOfFullChain(width, height);
    if (pool == POOL_SYSTEM)
    {
        pixels_.assign(static_cast<size_t>(RowBytes(format, width)) * RowCount(format, height), std::byte{});
        return true;
    }
    platform::TextureShape shape;
    shape.storage = kind == DEPTH ? platform::TextureStorage::DepthStencil : StorageOf(format, keepsBlocks);
    shape.width = width;
    shape.height = height;
    shape.levels = levels;
    shape.cube = kind == CUBE;
    memory_ = std::make_unique<platform::GlTexture>(shape);
    if (!memory_->Works())
        memory_.reset();
    else if ((usage & USAGE_RENDER_TARGET) != 0)
        memory_->Clear();
    return memory_ != nullptr;
}

void Texture::Release()
{
    memory_.reset();
    pixels_ = {};
    isLocked_ = false;
}

void Texture::FillLowerLevels()
{
    if (memory_ && levels > 1)
        memory_->MakeLowerLevels();
}

PixelRect Texture::LevelRect(int level) const
{
    return {0, 0, std::max(1, width >> level), std::max(1, height >> level)};
}

bool Texture::LockRect(int face, int level, LockedRect& locked, const PixelRect* rect)
{
    locked = {};
    const bool exists = (memory_ || pool == POOL_SYSTEM) && face >= 0 && face < (kind == CUBE ? 6 : 1) &&
                        level >= 0 && level < levels;
    if (!exists || isLocked_ || kind == DEPTH)
        return false;
    lockedRect_ = rect ? *rect : LevelRect(level);
    const int inMemory = FormatInMemory(format, keepsBlocks_);
    if (pool == POOL_SYSTEM)
    {
        locked.pitch = RowBytes(inMemory, width);
        locked.pixels = pixels_.data() +
                        static_cast<size_t>(RowCount(inMemory, lockedRect_.top)) * locked.pitch +
                        RowBytes(inMemory, lockedRect_.left);
    }
    else
    {
        locked.pitch = RowBytes(inMemory, lockedRect_.right - lockedRect_.left);
        pixels_.resize(static_cast<size_t>(locked.pitch) *
                       RowCount(inMemory, lockedRect_.bottom - lockedRect_.top));
        locked.pixels = pixels_.data();
    }
    isLocked_ = true;
    return true;
}

void Texture::UnlockRect(int face, int level)
{
    if (!isLocked_)
        return;
    isLocked_ = false;
    if (pool != POOL_SYSTEM)
    {
        Write(face, level, lockedRect_, pixels_.data(),
              RowBytes(FormatInMemory(format, keepsBlocks_), lockedRect_.right - lockedRect_.left));
        pixels_ = {}; // keeping a second copy of every texture would take too much memory
    }
    state |= HAS_CONTENTS;
}

void Texture::Write(int face, int level, const PixelRect& rect, const std::byte* pixels, int pitch)
{
    memory_->Write(face, level, {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top}, pixels,
                   pitch);
}

bool Texture::LoadLevelFromMemory(int face, int level, const PixelRect* destination, const void* pixels,
                                  int sourceFormat, int pitch, const PixelRect& source)
{
    return LoadLevel(face, level, destination,
                     ReadArgb(static_cast<const std::byte*>(pixels), sourceFormat, pitch, source),
                     source.right - source.left, source.bottom - source.top);
}

bool Texture::LoadLevel(int face, int level, const PixelRect* destination, std::vector<uint32_t> argb,
                        int sourceWidth, int sourceHeight)
{
    LockedRect locked;
    if (argb.empty() || IsBlockFormat(FormatInMemory(format, keepsBlocks_)) ||
        !LockRect(face, level, locked, destination))
        return false;
    const int newWidth = lockedRect_.right - lockedRect_.left,
              newHeight = lockedRect_.bottom - lockedRect_.top;
    if (newWidth != sourceWidth || newHeight != sourceHeight)
        argb = ScaleArgb(argb, sourceWidth, sourceHeight, newWidth, newHeight);
    for (int y = 0; y < newHeight; ++y)
        RowFromArgb(std::span(argb).subspan(static_cast<size_t>(y) * newWidth, newWidth),
                    FormatInMemory(format, keepsBlocks_),
                    locked.pixels + static_cast<size_t>(y) * locked.pitch);
    UnlockRect(face, level);
    return true;
}

void Texture::UpdateFrom(const Texture& source)
{
    if (!memory_ || source.width != width || source.height != height || source.format != format)
        return;
    if (source.pool == POOL_SYSTEM)
        Write(0, 0, LevelRect(0), source.pixels_.data(), RowBytes(source.format, width));
    else if (source.memory_)
        memory_->CopyLevelsFrom(*source.memory_);
    state |= HAS_CONTENTS;
}
