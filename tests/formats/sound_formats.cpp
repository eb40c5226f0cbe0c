#include "formats/format.h"

#include "platform/sample.h"
#include "writers/ogg_writer.h"
#include "writers/wav_writer.h"

namespace
{
const Sound kSound = {8000, 2, std::vector<float>(800, 0.5f)};

void Decode(ByteView bytes)
{
    platform::LoadSample(bytes, {.loop = true});
}

const FormatRegistration wav({"WAV sound", [] { return WriteWav(kSound); }, Decode});
const FormatRegistration ogg({"Ogg sound", [] { return WriteOgg(kSound); }, Decode});
} // namespace
