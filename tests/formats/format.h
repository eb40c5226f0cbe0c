#pragma once

#include "core/byte_reader.h"

#include <functional>
#include <string>
#include <vector>

// Every binary format that the game reads is in this table, and one test cuts and
// garbles them all: a damaged file is read safely or refused with a fatal error.
//
// To add yours, put a file beside this one (or a row into a file that is there):
//
//     const FormatRegistration spriteSheet({
//         "sprite sheet",
//         [] { return WriteSpriteSheet({{"wheel", 0, 0, 32, 32}}); },  // a good file, small, with every part
//         [](ByteView bytes) { SpriteSheet sheet(bytes, "test.sps"); }, // the game's own reader
//     });
//
// A reader that opens its file itself takes FileWith(bytes) for its path.
struct BinaryFormat
{
    std::string name;
    std::function<Bytes()> make;
    std::function<void(ByteView)> read;
};

std::vector<BinaryFormat>& BinaryFormats();

struct FormatRegistration
{
    explicit FormatRegistration(BinaryFormat format) { BinaryFormats().push_back(std::move(format)); }
};

// Writes the bytes into a loose file, which the next call overwrites, and returns its path.
std::string FileWith(ByteView bytes, const std::string& path = "damaged.bin");
