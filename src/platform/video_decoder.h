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

// Where a frame is written, top row first. The frame is scaled to this size.
struct PictureTarget
{
    std::byte* pixels;
    int pitch;
    int width, height;
    PixelLayout layout;
};

// Decodes the frames of a VP31 film.
class VideoDecoder
{
public:
    VideoDecoder(int width, int height);
    ~VideoDecoder();

    // False if the frame cannot be decoded; the previous one then stays.
    bool Decode(std::span<const std::byte> frame);
    // Writes the last decoded frame, if there is one.
    void CopyTo(const PictureTarget& target);

private:
    struct Codec;
    std::unique_ptr<Codec> codec_;
};
} // namespace platform
