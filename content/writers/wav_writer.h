#pragma once

#include "core/byte_reader.h"
#include "writers/sound.h"

// A WAV file with 16-bit samples.
Bytes WriteWav(const Sound& sound);

// The samples alone, as WAV files and films hold them. What is too loud is cut off.
Bytes ToPcm16(const Sound& sound);
