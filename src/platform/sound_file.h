#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace platform
{
// Decodes a sound file that lies in memory: WAV or Ogg Vorbis, mono or stereo. The
// bytes are only borrowed.
class SoundFile
{
public:
    // Null when the bytes are no such file, or hold no sound.
    static std::unique_ptr<SoundFile> Open(std::span<const std::byte> file);
    virtual ~SoundFile() = default;

    // Gives how many frames of interleaved samples it wrote; fewer than asked for are the last.
    virtual size_t Read(std::span<float> samples) = 0;
    virtual void Seek(uint64_t frame) = 0;

    int channels = 0;
    int rate = 0;
    size_t frames = 0; // as the file tells: a damaged one may end earlier
};
} // namespace platform
