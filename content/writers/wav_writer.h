#pragma once

#include "core/byte_reader.h"
#include "writers/sound.h"

// A WAV file with 16-bit samples.
Bytes WriteWav(const Sound& sound);

// Only the samples, as WAV files and films store them. Anything too loud is clipped.
Bytes ToPcm16(const Sound& sound);
