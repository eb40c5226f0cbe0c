#pragma once

#include "core/byte_reader.h"
#include "writers/sound.h"

// An Ogg Vorbis file. Quality 0.4 is about 130 kbit/s for stereo.
Bytes WriteOgg(const Sound& sound, float quality = 0.4f);
