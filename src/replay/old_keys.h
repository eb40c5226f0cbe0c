#pragma once

#include "core/byte_reader.h"

struct CarKeyFrame;
struct RagdollKeyFrame;

// The first recordings had records of fixed-point numbers. They can still be seen.
void ReadOldKey(ByteReader& file, CarKeyFrame& key);
void ReadOldKey(ByteReader& file, RagdollKeyFrame& key);
