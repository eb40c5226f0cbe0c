#include "audio/software_reverb.h"

#include <algorithm>
#include <cmath>

namespace
{
using platform::kMixBlock;
using platform::MixPlane;

constexpr int kLongestDelayMs = 1500;
// While an echo sounds, the mix before it is a little quieter.
constexpr float kDryLevel = 240.0f / 255.0f;

constexpr int kTaps = 7;
constexpr ReverbTap::Setting kWideSet[kTaps] = {{139, 180, 50}, {263, 110, 68}, {383, 60, 188},
                                                {491, 50, 232}, {607, 40, 128}, {709, 30, 40},
                                                {827, 10, 255}};
constexpr ReverbTap::Setting kNarrowSet[kTaps] = {{37, 150, 40},  {59, 130, 168}, {73, 110, 78},
                                                  {89, 100, 222}, {151, 70, 128}, {199, 50, 40},
                                                  {311, 25, 222}};

constexpr uint32_t kFadeIn = 0x100;
constexpr uint32_t kOneRequest = 0x200;

int16_t ToRing(float sample)
{
    return static_cast<int16_t>(std::lrint(std::clamp(sample, -32768.0f, 32767.0f)));
}

float Limit(float sample)
{
    return std::clamp(sample, -32767.0f, 32767.0f);
}
} // namespace

ReverbTap::ReverbTap(int rate)
    : rate_(rate), fadeFrames_(static_cast<int>(std::lround(rate * 32000.0 / 44100.0))),
      ring_(static_cast<size_t>(rate) * kLongestDelayMs / 1000)
{
}

void ReverbTap::Start(const Setting& setting, bool fadeIn)
{
    setting_ = setting;
    delay_ = std::max(setting.delayMs * rate_ / 1000, kMixBlock);
    place_ = 0;
    filled_ = false;
    // Beyond the centre the left side starts at nothing: 129 is almost hard right and 255
    // nearly the centre. The sets were tuned by ear with it.
    leftPan_ = setting.pan <= 128 ? 1.0f : (setting.pan - 128) / 128.0f;
    rightPan_ = setting.pan >= 128 ? 1.0f : setting.pan / 128.0f;

    if (!active_)
    {
        lastGain_ = 0.0f;
        lastDry_ = 1.0f;
    }
    // An echo that was on its way out turns back where it is.
    if (fadeIn && fade_ != Fade::Out)
        fadePosition_ = 0;
    fade_ = fadeIn ? Fade::In : Fade::None;
    active_ = true;
}

void ReverbTap::FadeOut()
{
    if (!active_)
        return;
    if (fade_ == Fade::None)
        fadePosition_ = fadeFrames_;
    fade_ = Fade::Out;
}

void ReverbTap::StepFade()
{
    const float part = fade_ == Fade::None ? 1.0f : static_cast<float>(fadePosition_) / fadeFrames_;
    gain_ = setting_.gain / 256.0f * part;
    dry_ = 1.0f - (1.0f - kDryLevel) * part;
    if (fade_ == Fade::In && (fadePosition_ += kMixBlock) > fadeFrames_)
        fade_ = Fade::None;
    if (fade_ == Fade::Out && (fadePosition_ -= kMixBlock) < 0)
    {
        gain_ = 0.0f;
        dry_ = 1.0f;
        fade_ = Fade::None;
        active_ = false;
    }
}

void ReverbTap::Process(MixPlane& left, MixPlane& right)
{
    if (!active_)
        return;
    StepFade();

    const float drySlope = (dry_ - lastDry_) / kMixBlock;
    for (int i = 0; i < kMixBlock; ++i)
    {
        const float dry = lastDry_ + drySlope * static_cast<float>(i);
        left[i] *= dry;
        right[i] *= dry;
    }

    const float slope = (gain_ - lastGain_) / kMixBlock;
    const int untilEnd = std::min(kMixBlock, delay_ - place_);
    AddEcho(left, right, 0, untilEnd, lastGain_, slope);
    if (place_ == delay_)
    {
        place_ = 0;
        filled_ = true;
        AddEcho(left, right, untilEnd, kMixBlock - untilEnd, lastGain_ + slope * untilEnd, slope);
    }
    lastGain_ = gain_;
    lastDry_ = dry_;
}

// Adds what the ring holds to some frames of the block, and keeps these in its place.
void ReverbTap::AddEcho(MixPlane& left, MixPlane& right, int first, int count, float gain, float slope)
{
    Frame* ring = ring_.data() + place_;
    place_ += count;
    if (filled_)
    {
        for (int i = 0; i < count; ++i)
        {
            const float now = gain + slope * static_cast<float>(i);
            left[first + i] = Limit(left[first + i] + ring[i].left * now * leftPan_);
            right[first + i] = Limit(right[first + i] + ring[i].right * now * rightPan_);
        }
    }
    for (int i = 0; i < count; ++i)
        ring[i] = {ToRing(left[first + i]), ToRing(right[first + i])};
}

SoftwareReverb::SoftwareReverb(int rate) : taps_(kTaps, ReverbTap(rate)) {}

void SoftwareReverb::Choose(Set set, bool fadeIn)
{
    const uint32_t count = request_.load(std::memory_order_relaxed) / kOneRequest + 1;
    request_.store(count * kOneRequest + (fadeIn ? kFadeIn : 0) + set, std::memory_order_relaxed);
}

void SoftwareReverb::Process(MixPlane& left, MixPlane& right)
{
    const uint32_t request = request_.load(std::memory_order_relaxed);
    if (request != applied_)
        Apply(request);
    for (ReverbTap& tap : taps_)
        tap.Process(left, right);
}

void SoftwareReverb::Apply(uint32_t request)
{
    applied_ = request;
    const uint32_t set = request & 0xff;
    for (int i = 0; i < kTaps; ++i)
        if (set == OFF)
            taps_[i].FadeOut();
        else
            taps_[i].Start(set == WIDE ? kWideSet[i] : kNarrowSet[i], (request & kFadeIn) != 0);
}
