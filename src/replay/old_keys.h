#pragma once

#include "core/byte_reader.h"

struct CarKeyFrame;
struct RagdollKeyFrame;

// The first replay files stored keys as packed fixed-point numbers. They still load.
void ReadOldKey(ByteReader& file, CarKeyFrame& key);
void ReadOldKey(ByteReader& file, RagdollKeyFrame& key);
