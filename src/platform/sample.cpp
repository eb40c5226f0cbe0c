#include "platform/sample.h"

#include "platform/sound_file.h"

#include <algorithm>

namespace platform
{
namespace
{
constexpr float kFullScale = 32767.0f;
// Twenty minutes: a damaged file must not fill the memory.
constexpr size_t kMostFrames = size_t{1} << 26;

std::vector<float> ReadAll(SoundFile& file)
{
    std::vector<float> samples;
    constexpr size_t kPiece = 16384;
    size_t got = kPiece;
    while (got == kPiece && samples.size() / file.channels < kMostFrames)
    {
        const size_t start = samples.size();
        samples.resize(start + kPiece * file.channels);
        got = file.Read(std::span(samples).subspan(start));
        samples.resize(start + got * file.channels);
    }
    return samples;
}

std::vector<float> Plane(const std::vector<float>& samples, int channels, int channel, bool loop)
{
    std::vector<float> plane;
    plane.reserve(samples.size() / channels + 1);
    for (size_t i = channel; i < samples.size(); i += channels)
        plane.push_back(samples[i] * kFullScale);
    plane.push_back(loop ? plane.front() : 0.0f);
    return plane;
}

void FoldToMono(std::vector<float>& samples)
{
    for (size_t i = 0; i < samples.size() / 2; ++i)
        samples[i] = 0.5f * (samples[2 * i] + samples[2 * i + 1]);
    samples.resize(samples.size() / 2);
}
} // namespace

SampleRef LoadSample(std::span<const std::byte> bytes, SampleKind kind)
{
    const auto file = SoundFile::Open(bytes);
    if (!file)
        return nullptr;
    std::vector<float> samples = ReadAll(*file);
    int channels = file->channels;
    if (kind.placed && channels == 2)
    {
        FoldToMono(samples);
        channels = 1;
    }

    auto sample = std::make_shared<Sample>();
    sample->kind = kind;
    sample->rate = file->rate;
    sample->left = Plane(samples, channels, 0, kind.loop);
    if (channels == 2)
        sample->right = Plane(samples, channels, 1, kind.loop);
    sample->frames = static_cast<uint32_t>(sample->left.size() - 1);
    return sample;
}
} // namespace platform
