#include "writers/wav_writer.h"

#include "writers/byte_writer.h"

#include <algorithm>
#include <cmath>

Bytes ToPcm16(const Sound& sound)
{
    ByteWriter out;
    for (const float sample : sound.samples)
        out.Write(static_cast<int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767.0f)));
    return out.Take();
}

Bytes WriteWav(const Sound& sound)
{
    const Bytes pcm = ToPcm16(sound);
    const uint32_t size = static_cast<uint32_t>(pcm.size());
    const uint16_t frameBytes = static_cast<uint16_t>(sound.channels * 2);
    ByteWriter out;
    out.WriteText("RIFF");
    out.Write<uint32_t>(36 + size);
    out.WriteText("WAVEfmt ");
    out.Write<uint32_t>(16);
    out.Write<uint16_t>(1); // uncompressed
    out.Write<uint16_t>(static_cast<uint16_t>(sound.channels));
    out.Write<uint32_t>(sound.rate);
    out.Write<uint32_t>(sound.rate * frameBytes);
    out.Write<uint16_t>(frameBytes);
    out.Write<uint16_t>(16);
    out.WriteText("data");
    out.Write<uint32_t>(size);
    out.WriteBytes(pcm);
    return out.Take();
}
