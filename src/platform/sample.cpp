#include "platform/sample.h"

#include "platform/sound_file.h"

#include <algorithm>

namespace platform
{
namespace
{
constexpr float kFullScale = 32767.0f;
// Over twenty minutes; a damaged file must not exhaust the memory.
constexpr size_t kMostFrames = size_t{1} << 26;

// Appends one channel of interleaved frames, or the mean of two.
void Append(std::vector<float>& plane, std::span<const float> frames, int channels, int channel, bool mix)
{
    size_t next = plane.size();
    plane.resize(next + frames.size() / channels);
    const float* frame = frames.data() + channel;
    for (; next < plane.size(); ++next, frame += channels)
        plane[next] = (mix ? 0.5f * (frame[0] + frame[1]) : frame[0]) * kFullScale;
}
} // namespace

SampleRef LoadSample(std::span<const std::byte> bytes, SampleKind kind)
{
    const auto file = SoundFile::Open(bytes);
    if (!file)
        return nullptr;
    auto sample = std::make_shared<Sample>();
    sample->kind = kind;
    sample->rate = file->rate;

    const int channels = file->channels;
    const bool mix = kind.placed && channels == 2, isStereo = channels == 2 && !mix;
    const size_t frames = std::min(file->frames, kMostFrames);
    sample->left.reserve(frames + 1);
    if (isStereo)
        sample->right.reserve(frames + 1);

    constexpr size_t kPiece = 16384;
    std::vector<float> piece(kPiece * channels);
    size_t got = kPiece;
    while (got == kPiece && sample->left.size() < kMostFrames)
    {
        got = file->Read(piece);
        const auto read = std::span(piece).first(got * channels);
        Append(sample->left, read, channels, 0, mix);
        if (isStereo)
            Append(sample->right, read, channels, 1, false);
    }
    sample->frames = static_cast<uint32_t>(sample->left.size());
    for (auto* plane : {&sample->left, &sample->right})
        if (!plane->empty())
            plane->push_back(kind.loop ? plane->front() : 0.0f);
    return sample;
}
} // namespace platform
