#include "platform/mix_engine.h"

#include <algorithm>
#include <cmath>

namespace platform
{
namespace
{
// Three crashes at once exceed full scale. Samples above the knee are compressed instead of clipped; below
// it nothing changes.
float Limit(float sample)
{
    constexpr float kKnee = 0.85f, kRoom = 1.0f - kKnee;
    const float over = std::fabs(sample) - kKnee;
    return over <= 0.0f ? sample : std::copysign(kKnee + kRoom * over / (over + kRoom), sample);
}
} // namespace

void MixEngine::Render(std::span<float> left, std::span<float> right)
{
    for (size_t done = 0; done < left.size();)
    {
        if (used_ == kMixBlock)
            MixBlock();
        const size_t count = std::min(left.size() - done, kMixBlock - used_);
        std::copy_n(left_.begin() + used_, count, left.begin() + done);
        std::copy_n(right_.begin() + used_, count, right.begin() + done);
        done += count;
        used_ += count;
    }
}

void MixEngine::MixBlock()
{
    if (!streams_.HasThread())
        streams_.FillAll();
    const MixTable& table = tables_.Newest();
    voices_.Mix(table, left_, right_);
    for (int i = 0; i < kMixBlock; ++i)
    {
        constexpr float kUnit = 1.0f / 32768.0f;
        if (mono_)
            left_[i] = right_[i] = 0.5f * (left_[i] + right_[i]);
        left_[i] = Limit(left_[i] * kUnit);
        right_[i] = Limit(right_[i] * kUnit);
    }
    used_ = 0;
    mixedSerial_.store(table.serial, std::memory_order_release);
}
} // namespace platform
