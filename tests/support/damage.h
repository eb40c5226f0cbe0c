#pragma once

#include "core/byte_reader.h"

#include <random>
#include <string>

// Overwrites one to eight bytes, often with values that break counts, offsets and floats.
void Garble(Bytes& bytes, std::mt19937& random);

// The same for a script or a settings file: changes one to three of its numbers.
void GarbleText(std::string& text, std::mt19937& random);

// How many checks of the running test have failed, in all cases tried so far.
int CountFailures();
