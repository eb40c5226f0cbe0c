#pragma once

#include "platform/voice_mixer.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <vector>

namespace platform
{
// The sound of a room, from a padded cell to a mountain valley: a few early reflections, then eight delay
// lines that feed each other until they fade. Uses the presets published for sound cards.
class RoomReverb : public MixInsert
{
public:
    static constexpr int kPresets = 26; // 0 is off

    explicit RoomReverb(int rate);

    // Called on the game's thread. An unknown preset changes nothing.
    void SetPreset(int preset);
    void Process(MixPlane& left, MixPlane& right) override;

private:
    static constexpr int kLines = 8;
    static constexpr int kReflections = 4;

    // A ring buffer that can be read at any distance behind its newest frame.
    class DelayLine
    {
    public:
        explicit DelayLine(int frames) : ring_(frames + 1) {}
        void Push(float sample)
        {
            place_ = place_ + 1 == ring_.size() ? 0 : place_ + 1;
            ring_[place_] = sample;
        }
        float Read(size_t behind) const
        {
            return ring_[place_ >= behind ? place_ - behind : place_ + ring_.size() - behind];
        }
        void Clear() { std::ranges::fill(ring_, 0.0f); }

    private:
        std::vector<float> ring_;
        size_t place_ = 0;
    };

    struct Line
    {
        size_t length = 1;
        float feedback = 0.0f;
        float damping = 0.0f; // of the one-pole low-pass filter
        float filtered = 0.0f;
    };

    void Apply(int preset);
    void Silence();
    size_t Frames(float seconds) const;
    float DampingFor(float powerLeft, float hertz) const;

    int rate_;
    std::atomic<int> wanted_ = 0;
    int preset_ = 0;
    float volume_ = 0.0f; // of the room's input and output; presets change while it is 0

    DelayLine input_;
    float inputDamping_ = 0.0f, inputFiltered_ = 0.0f;
    std::array<size_t, kReflections> reflections_{};
    size_t lateDelay_ = 0;
    float reflectionGain_ = 0.0f, lateGain_ = 0.0f, lineInput_ = 0.0f;
    std::vector<DelayLine> delays_;
    std::array<Line, kLines> lines_;
};
} // namespace platform
