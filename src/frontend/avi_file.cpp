#include "frontend/avi_file.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

struct AviStreamHeader
{
    uint32_t type, handler, flags;
    uint16_t priority, language;
    uint32_t initialFrames, scale, rate, start, length, suggestedBytes, quality, sampleSize;
    int16_t frame[4];
};
static_assert(sizeof(AviStreamHeader) == 56);

namespace
{
struct MainHeader
{
    uint32_t microsecondsPerFrame, maxBytesPerSecond, padding, flags, frames, initialFrames, streams,
        suggestedBytes, width, height, reserved[4];
};
static_assert(sizeof(MainHeader) == 56);

struct BitmapHeader
{
    uint32_t size;
    int32_t width, height;
    uint16_t planes, bitCount;
    uint32_t compression, imageSize, xPixelsPerMetre, yPixelsPerMetre, coloursUsed, coloursImportant;
};
static_assert(sizeof(BitmapHeader) == 40);

// The last field is missing here: many writers omit it, and uncompressed sound does not need it.
struct WaveFormat
{
    uint16_t tag, channels;
    uint32_t rate, bytesPerSecond;
    uint16_t blockBytes, bits;
};
static_assert(sizeof(WaveFormat) == 16);

constexpr uint32_t kUsualFrameBytes = 0x20000;
constexpr uint32_t kUsualSoundBytes = 0x80000; // per second
constexpr uint32_t kHighestRate = 192000;
constexpr size_t kSoundFrames = 64; // twice the read-ahead, as some writers put sound far before its frames
} // namespace

bool AviFile::Open(const std::string& path, bool loop, bool withSound)
{
    if (!KCORE::File::Exists(path))
        return false;
    loop_ = loop;
    const char* fault =
        reader_.Open(path, FourCc("AVI ")) ? ReadHeaders(withSound) : "not an AVI file, or truncated";
    if (fault)
        std::fprintf(stderr, "%s: %s\n", path.c_str(), fault);
    return !fault;
}

const char* AviFile::ReadHeaders(bool withSound)
{
    std::optional<RiffChunk> headers = reader_.Find(reader_.root, FourCc("hdrl"), true);
    const auto main = headers ? reader_.Find(*headers, FourCc("avih"), false) : std::nullopt;
    if (!main)
        return "the film's header is missing";
    const uint32_t streams = reader_.ReadHeader<MainHeader>(*main).streams;
    for (uint32_t i = 0; i < streams; ++i)
    {
        std::optional<RiffChunk> stream = reader_.Find(*headers, FourCc("strl"), true);
        if (!stream)
            return "the header of a stream is missing";
        if (const char* fault = ReadStream(*stream, static_cast<int>(i), withSound))
            return fault;
    }
    const auto pictures = reader_.Find(reader_.root, FourCc("movi"), true);
    if (!pictures)
        return "the frames are missing";
    pictures_ = *pictures;
    return nullptr;
}

const char* AviFile::ReadStream(RiffChunk& stream, int index, bool withSound)
{
    const auto first = reader_.Find(stream, FourCc("strh"), false);
    if (!first)
        return "the header of a stream is missing";
    const auto header = reader_.ReadHeader<AviStreamHeader>(*first);
    const auto format = reader_.Find(stream, FourCc("strf"), false);
    if (!format)
        return "the format of a stream is missing";
    if (header.type == FourCc("vids"))
    {
        videoStream_ = index;
        return ReadVideoFormat(*format, header);
    }
    if (header.type == FourCc("auds") && withSound)
    {
        soundStream_ = index;
        return ReadSoundFormat(*format, header);
    }
    return nullptr;
}

const char* AviFile::ReadVideoFormat(const RiffChunk& format, const AviStreamHeader& header)
{
    const auto bitmap = reader_.ReadHeader<BitmapHeader>(format);
    if (bitmap.compression != FourCc("VP31") && bitmap.compression != FourCc("vp31"))
        return "the video is not VP31";
    const int64_t height = std::abs(int64_t{bitmap.height});
    if (bitmap.width <= 0 || height == 0 || height * 3 > INT32_MAX / bitmap.width)
        return "invalid frame size";
    if (header.scale == 0 || header.rate == 0)
        return "invalid frame rate";
    video = {bitmap.width, static_cast<int>(height),
             static_cast<float>(header.rate) / static_cast<float>(header.scale),
             static_cast<int>(header.length)};

    const size_t suggested = header.suggestedBytes ? header.suggestedBytes : kUsualFrameBytes;
    for (Bytes& frame : frames_)
        frame.reserve(std::min<size_t>(suggested, reader_.FileSize()));
    return nullptr;
}

const char* AviFile::ReadSoundFormat(const RiffChunk& format, const AviStreamHeader& header)
{
    const auto wave = reader_.ReadHeader<WaveFormat>(format);
    if (header.handler != 0)
        return "the sound is compressed";
    const bool isKnown = (wave.channels == 1 || wave.channels == 2) && (wave.bits == 8 || wave.bits == 16);
    if (!isKnown || wave.blockBytes == 0 || wave.rate == 0 || wave.rate > kHighestRate)
        return "the sound has an unknown format";
    sound = {static_cast<int>(wave.rate), wave.channels, wave.bits, header.length, header.suggestedBytes};
    return nullptr;
}

void AviFile::Restart(bool keepSound)
{
    if (pictures_.next != pictures_.start)
        Rewind();
    first_ = queued_ = 0;
    lastFrame_ = framesBeforePass_ = -1;
    keepSound_ = keepSound && HasSound();
    if (keepSound_)
        PrepareSound();
}

void AviFile::PrepareSound()
{
    const size_t second = sound.rate * sound.BlockBytes();
    const size_t framesInSecond = std::max<long>(std::lround(video.framesPerSecond), 1);
    const size_t wanted = sound.pieceBytes ? sound.pieceBytes : kUsualSoundBytes / framesInSecond;
    sound.pieceBytes = (std::clamp(wanted, second / 50, second) + 3) / 4 * 4;
    soundRing_.Reset(second * kSoundFrames / framesInSecond + 2 * sound.pieceBytes);
    soundChunk_.clear();
    soundChunkDone_ = 0;
    blocksPlayed_ = 0;
    soundLeft_ = sound.blocks * sound.BlockBytes();
}

bool AviFile::ReadAhead(int frame)
{
    while (lastFrame_ < frame)
        if (!ReadNextChunk())
            return false;
    return true;
}

bool AviFile::ReadNextChunk()
{
    if (queued_ + 1 == kSlots || !WriteSound())
        return false;
    const std::optional<RiffChunk> chunk = reader_.Next(pictures_);
    if (!chunk)
        return loop_ && lastFrame_ > framesBeforePass_ && Rewind();
    if (IsOfStream(*chunk, videoStream_))
    {
        reader_.Read(*chunk, frames_[(first_ + queued_) % kSlots]);
        ++queued_;
        ++lastFrame_;
    }
    else if (keepSound_ && IsOfStream(*chunk, soundStream_))
    {
        reader_.Read(*chunk, soundChunk_);
        // Anything past the end of the sound is never played, and would block the video.
        soundChunk_.resize(std::min(soundChunk_.size(), soundLeft_));
        soundLeft_ -= soundChunk_.size();
        soundChunkDone_ = 0;
    }
    return true;
}

// Packed files can only be read forward, so this starts from the beginning.
bool AviFile::Rewind()
{
    framesBeforePass_ = lastFrame_;
    reader_.Rewind();
    const auto pictures = reader_.Find(reader_.root, FourCc("movi"), true);
    pictures_ = pictures.value_or(RiffChunk{});
    return pictures.has_value();
}

// Chunks are called "00dc", "01wb": two digits for the stream, two letters for its type.
bool AviFile::IsOfStream(const RiffChunk& chunk, int stream) const
{
    return !chunk.isList && stream >= 0 &&
           (chunk.id & 0xffff) == ('0' | (static_cast<uint32_t>('0') + stream) << 8);
}

void AviFile::PopFrame()
{
    first_ = (first_ + 1) % kSlots;
    --queued_;
}

// Passes on the last piece of sound. False while it does not fit: more has to be played first.
bool AviFile::WriteSound()
{
    soundChunkDone_ += soundRing_.Write(ByteView(soundChunk_).subspan(soundChunkDone_));
    return soundChunkDone_ == soundChunk_.size();
}

size_t AviFile::FillSound(std::span<std::byte> piece)
{
    const size_t blocks = std::min<size_t>(piece.size() / sound.BlockBytes(), sound.blocks - blocksPlayed_);
    const size_t bytes = blocks * sound.BlockBytes();
    const bool isRead = soundRing_.Ready() >= bytes;
    if (isRead)
    {
        soundRing_.Read(piece.first(bytes));
        blocksPlayed_ += static_cast<uint32_t>(blocks);
    }
    const std::byte silence{sound.bits == 8 ? uint8_t{128} : uint8_t{0}};
    std::fill(piece.begin() + (isRead ? bytes : 0), piece.end(), silence);
    return isRead ? bytes : piece.size();
}
