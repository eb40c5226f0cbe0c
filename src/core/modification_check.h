#pragma once

#include "core/exported.h"

#include <cstdint>

enum Sha1Error
{
    SHA1_SUCCESS,
    SHA1_NULL_ARGUMENT,   // also for input longer than 2^64 bits
    SHA1_STATE_ERROR = 3, // input after the result was taken
};

struct SHA1Context
{
    uint32_t hash[5] = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    uint32_t lengthLow = 0; // in bits
    uint32_t lengthHigh = 0;
    int16_t blockIndex = 0;
    uint8_t block[64] = {};
    int computed = 0;
    int corrupted = 0; // a Sha1Error; stays until the next start
};

// The SHA-1 digest of data files, to detect changes. These functions return a Sha1Error.
namespace KUTIL
{
EXPORTED void StartModificationCheck(SHA1Context* context);
EXPORTED void AddModificationCheckFile(SHA1Context* context, const char* path);
EXPORTED int AddModificationCheckBuffer(SHA1Context* context, const unsigned char* data, unsigned length);
// No caller in the game.
EXPORTED int EndModificationCheck(SHA1Context* context, unsigned char digest[20]);
} // namespace KUTIL
