#pragma once

#include "core/byte_reader.h"

#include <random>
#include <string_view>

// Overwrites one to eight bytes, often with values that counts, offsets and floats dislike.
void Garble(Bytes& bytes, std::mt19937& random);

// The same for a script or a settings file: one of its numbers becomes something else.
void GarbleText(Bytes& text, std::mt19937& random);
