#pragma once

#include "frontend/byte_ring.h"
#include "frontend/riff_reader.h"

#include <array>
#include <string>

// A film file. Reads ahead, so that compressed frames and sound are ready in memory. It needs one VP31 video
// stream, and may have a stream of uncompressed sound.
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
        int bits = 0; // 8 is unsigned, 16 is signed
        uint32_t blocks = 0;
        size_t pieceBytes = 0; // per call of FillSound

        size_t BlockBytes() const { return channels * bits / 8; }
    };

    // A damaged film fails with a message, a missing one silently.
    bool Open(const std::string& path, bool loop, bool withSound);
    bool HasVideo() const { return videoStream_ >= 0; }
    bool HasSound() const { return soundStream_ >= 0; }

    // Back to the first frame. Not while FillSound may be called. Without `keepSound`, nobody will call it,
    // and the sound is skipped.
    void Restart(bool keepSound);
    // False if the film, or the room for it, ends before this frame. In a loop, frame numbers keep counting
    // up.
    bool ReadAhead(int frame);
    // The oldest frame that is waiting, or null. An empty one repeats the previous frame.
    const Bytes* NextFrame() const { return queued_ ? &frames_[first_] : nullptr; }
    void PopFrame();

    // For the streaming thread: fills the piece, with silence where the film has not been read yet. Fewer
    // bytes than asked for mean the end.
    size_t FillSound(std::span<std::byte> piece);

    Video video;
    Sound sound;

private:
    static constexpr size_t kSlots = 33;

    // Both return what is wrong with the file, or null.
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
    RiffChunk pictures_; // the list of frames and pieces of sound
    bool loop_ = false;
    bool keepSound_ = false;
    int videoStream_ = -1;
    int soundStream_ = -1;

    std::array<Bytes, kSlots> frames_;
    size_t first_ = 0;
    size_t queued_ = 0;
    int lastFrame_ = -1;
    int framesBeforePass_ = -1; // a pass over the file that finds no frame is the last

    ByteRing soundRing_;
    Bytes soundChunk_; // does not fit into the ring yet
    size_t soundChunkDone_ = 0;
    size_t soundLeft_ = 0;      // bytes until the end of the sound, which is not repeated in a loop
    uint32_t blocksPlayed_ = 0; // used only by the streaming thread
};
