#pragma once

#include "frontend/byte_ring.h"
#include "frontend/riff_reader.h"

#include <array>
#include <string>

// A film's file: reads ahead, so that compressed pictures and sound wait in memory. One
// VP31 picture stream and, if wanted, one of uncompressed sound.
class AviFile
{
public:
    struct Video
    {
        int width = 0;
        int height = 0;
        float framesPerSecond = 0.0f;
        int frames = 0;
    };
    struct Sound
    {
        int rate = 0;
        int channels = 0;
        int bits = 0; // 8 unsigned, 16 signed
        uint32_t blocks = 0;
        size_t pieceBytes = 0; // for each call of FillSound

        size_t BlockBytes() const { return channels * bits / 8; }
    };

    // A damaged film is refused with a message, a missing one silently.
    bool Open(const std::string& path, bool loop, bool withSound);
    bool HasVideo() const { return videoStream_ >= 0; }
    bool HasSound() const { return soundStream_ >= 0; }

    // Back to the first picture; not while FillSound may be called. Without `keepSound`
    // nobody will call it, and the sound is passed over.
    void Restart(bool keepSound);
    // False when the film or the room for it ends before this frame. In a loop frames are
    // counted on.
    bool ReadAhead(int frame);
    // The oldest picture that waits, null when there is none. An empty one means that the
    // picture does not change.
    const Bytes* NextFrame() const { return queued_ ? &frames_[first_] : nullptr; }
    void PopFrame();

    // For the streaming thread: fills the piece, with silence where the film has not been
    // read yet; fewer bytes than asked for are the last.
    size_t FillSound(std::span<std::byte> piece);

    Video video;
    Sound sound;

private:
    static constexpr size_t kSlots = 33;

    // Each gives what is wrong with the file, or null.
    const char* ReadHeaders(bool withSound);
    const char* ReadStream(RiffChunk& stream, int index, bool withSound);
    const char* ReadVideoFormat(const RiffChunk& format, const struct AviStreamHeader& header);
    const char* ReadSoundFormat(const RiffChunk& format, const struct AviStreamHeader& header);
    void PrepareSound();

    bool ReadNextChunk();
    bool Rewind();
    bool IsOfStream(const RiffChunk& chunk, int stream) const;
    bool WriteSound();

    RiffReader reader_;
    RiffChunk pictures_; // the list of pictures and pieces of sound
    bool loop_ = false;
    bool keepSound_ = false;
    int videoStream_ = -1;
    int soundStream_ = -1;

    std::array<Bytes, kSlots> frames_;
    size_t first_ = 0;
    size_t queued_ = 0;
    int lastFrame_ = -1;
    int framesBeforePass_ = -1; // a pass over the file that finds no picture is the last

    ByteRing soundRing_;
    Bytes soundChunk_; // what has not found room in the ring yet
    size_t soundChunkDone_ = 0;
    size_t soundLeft_ = 0;      // bytes until the sound's end, which a loop does not repeat
    uint32_t blocksPlayed_ = 0; // only the streaming thread counts
};
