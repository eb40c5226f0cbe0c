#pragma once

#include <cstddef>
#include <memory>
#include <span>

namespace platform
{
enum class PixelLayout
{
    Bgra8888,
    Rgb565,
    Rgb555,
};

// Where a picture is written, its top row first. It is scaled to this size.
struct PictureTarget
{
    std::byte* pixels;
    int pitch;
    int width, height;
    PixelLayout layout;
};

// Decodes the pictures of a VP31 film.
class VideoDecoder
{
public:
    VideoDecoder(int width, int height);
    ~VideoDecoder();

    // False when the frame cannot be decoded; the picture before it stays.
    bool Decode(std::span<const std::byte> frame);
    // Writes the last picture, if there was one.
    void CopyTo(const PictureTarget& target);

private:
    struct Codec;
    std::unique_ptr<Codec> codec_;
};
} // namespace platform
