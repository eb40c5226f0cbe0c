#pragma once

#include "platform/sound_stream.h"
#include "platform/voice_mixer.h"

#include <atomic>
#include <span>

namespace platform
{
// Runs on the mixing thread: picks up the newest table before each block, and hands out the sound in pieces
// of any size.
class MixEngine
{
public:
    MixEngine(MixInsert* insert, bool mono) : mono_(mono) { voices_.SetInsert(insert); }

    // For the game's thread.
    void Publish(const MixTable& table) { tables_.Publish(table); }
    // Serial of the last table that a whole block was mixed from.
    uint64_t MixedSerial() const { return mixedSerial_.load(std::memory_order_acquire); }
    bool HasEnded(int place, int number) const { return voices_.HasEnded(place, number); }
    StreamFiller& Streams() { return streams_; }

    // Both have the same size. Samples are between -1 and 1.
    void Render(std::span<float> left, std::span<float> right);

private:
    void MixBlock();

    TripleBuffer<MixTable> tables_;
    std::atomic<uint64_t> mixedSerial_ = 0;
    VoiceMixer voices_;
    StreamFiller streams_;
    MixPlane left_{}, right_{};
    size_t used_ = kMixBlock; // frames of the block already handed out
    bool mono_;
};
} // namespace platform
