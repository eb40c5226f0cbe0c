#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace platform
{
// Decodes a WAV or Ogg Vorbis file in memory, mono or stereo. The bytes must outlive it.
class SoundFile
{
public:
    // Null if the bytes are no such file or contain no sound.
    static std::unique_ptr<SoundFile> Open(std::span<const std::byte> file);
    virtual ~SoundFile() = default;

    // Returns the number of frames of interleaved samples written. Fewer than requested means the end.
    virtual size_t Read(std::span<float> samples) = 0;
    virtual void Seek(uint64_t frame) = 0;

    int channels = 0;
    int rate = 0;
    size_t frames = 0; // according to the header; a damaged file may end earlier
};
} // namespace platform
