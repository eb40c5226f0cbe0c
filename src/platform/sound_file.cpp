#include "platform/sound_file.h"

#include <SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstring>
#include <vector>

namespace platform
{
namespace
{
bool StartsWith(std::span<const std::byte> file, const char (&tag)[5])
{
    return file.size() >= 4 && std::memcmp(file.data(), tag, 4) == 0;
}

template <typename T> T ReadAs(const Uint8* bytes)
{
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

// Without SDL: version 3 can crash if it converts sound while SoundDevice restarts its audio.
float ToFloat(SDL_AudioFormat format, const Uint8* sample)
{
    switch (format)
    {
    case AUDIO_U8:
        return static_cast<float>(*sample - 128) / 128.0f;
    case AUDIO_S16LSB:
        return static_cast<float>(ReadAs<int16_t>(sample)) / 32768.0f;
    case AUDIO_S32LSB:
        return static_cast<float>(ReadAs<int32_t>(sample)) / 2147483648.0f;
    default:
        return ReadAs<float>(sample);
    }
}

class WavFile : public SoundFile
{
public:
    bool Load(std::span<const std::byte> file)
    {
        SDL_AudioSpec spec{};
        Uint8* bytes = nullptr;
        Uint32 size = 0;
        if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1, &spec, &bytes,
                            &size))
            return false;
        channels = spec.channels;
        rate = spec.freq;
        ConvertToFloat(spec.format, {bytes, size});
        SDL_FreeWAV(bytes);
        return true;
    }

    size_t Read(std::span<float> samples) override
    {
        const size_t count = std::min(samples.size() / channels * channels, samples_.size() - position_);
        std::copy_n(samples_.data() + position_, count, samples.data());
        position_ += count;
        return count / channels;
    }

    void Seek(uint64_t frame) override { position_ = std::min<uint64_t>(frame * channels, samples_.size()); }

private:
    void ConvertToFloat(SDL_AudioFormat format, std::span<const Uint8> bytes)
    {
        const size_t sampleSize = SDL_AUDIO_BITSIZE(format) / 8;
        frames = bytes.size() / sampleSize / channels;
        samples_.resize(frames * channels);
        for (size_t i = 0; i < samples_.size(); ++i)
            samples_[i] = ToFloat(format, &bytes[i * sampleSize]);
    }

    std::vector<float> samples_;
    size_t position_ = 0;
};

class VorbisFile : public SoundFile
{
public:
    explicit VorbisFile(std::span<const std::byte> file) : bytes_(file) {}
    ~VorbisFile() override
    {
        if (open_)
            ov_clear(&file_);
    }

    bool Load()
    {
        const ov_callbacks callbacks{ReadBytes, SeekBytes, nullptr, TellBytes};
        open_ = ov_open_callbacks(this, &file_, nullptr, 0, callbacks) == 0;
        if (!open_)
            return false;
        const vorbis_info* info = ov_info(&file_, -1);
        channels = info->channels;
        rate = static_cast<int>(info->rate);
        frames = std::max<ogg_int64_t>(ov_pcm_total(&file_, -1), 0);
        return true;
    }

    size_t Read(std::span<float> samples) override
    {
        const size_t wanted = samples.size() / channels;
        size_t done = 0;
        while (done < wanted)
        {
            float** planes = nullptr;
            const long got = ov_read_float(&file_, &planes, static_cast<int>(wanted - done), nullptr);
            if (got == OV_HOLE)
                continue;
            // A chained file may continue with another number of channels: stop there.
            if (got <= 0 || ov_info(&file_, -1)->channels != channels)
                break;
            for (long i = 0; i < got; ++i)
                for (int c = 0; c < channels; ++c)
                    samples[(done + i) * channels + c] = planes[c][i];
            done += got;
        }
        return done;
    }

    void Seek(uint64_t frame) override
    {
        ov_pcm_seek(&file_, static_cast<ogg_int64_t>(std::min<uint64_t>(frame, frames)));
    }

private:
    static size_t ReadBytes(void* target, size_t size, size_t count, void* source)
    {
        auto& self = *static_cast<VorbisFile*>(source);
        const size_t bytes = std::min(size * count, self.bytes_.size() - self.position_);
        std::memcpy(target, self.bytes_.data() + self.position_, bytes);
        self.position_ += bytes;
        return size == 0 ? 0 : bytes / size;
    }

    static int SeekBytes(void* source, ogg_int64_t offset, int origin)
    {
        auto& self = *static_cast<VorbisFile*>(source);
        const ogg_int64_t size = static_cast<ogg_int64_t>(self.bytes_.size());
        const ogg_int64_t start = origin == SEEK_SET   ? 0
                                  : origin == SEEK_CUR ? static_cast<ogg_int64_t>(self.position_)
                                                       : size;
        if (start + offset < 0 || start + offset > size)
            return -1;
        self.position_ = static_cast<size_t>(start + offset);
        return 0;
    }

    static long TellBytes(void* source)
    {
        return static_cast<long>(static_cast<VorbisFile*>(source)->position_);
    }

    std::span<const std::byte> bytes_;
    size_t position_ = 0;
    OggVorbis_File file_{};
    bool open_ = false;
};

std::unique_ptr<SoundFile> OpenKnownFormat(std::span<const std::byte> file)
{
    if (StartsWith(file, "RIFF"))
    {
        auto wav = std::make_unique<WavFile>();
        if (wav->Load(file))
            return wav;
    }
    if (StartsWith(file, "OggS"))
    {
        auto vorbis = std::make_unique<VorbisFile>(file);
        if (vorbis->Load())
            return vorbis;
    }
    return nullptr;
}
} // namespace

std::unique_ptr<SoundFile> SoundFile::Open(std::span<const std::byte> file)
{
    auto sound = OpenKnownFormat(file);
    if (!sound || sound->channels < 1 || sound->channels > 2 || sound->rate <= 0)
        return nullptr;
    float frame[2];
    if (sound->Read({frame, static_cast<size_t>(sound->channels)}) != 1)
        return nullptr;
    sound->Seek(0);
    return sound;
}
} // namespace platform
