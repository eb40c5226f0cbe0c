#pragma once

#include "core/byte_reader.h"

#include <span>
#include <string>

// One file of an archive, with its data as stored.
struct KfsFile
{
    std::string path; // with a folder; case and kind of slash do not matter
    Bytes stored;
    uint32_t size = 0; // uncompressed
    bool isCompressed = false;
    uint8_t numCopies = 0; // extra copies of the data, for drives with slow seeks
};

KfsFile StoredFile(std::string path, Bytes bytes);
KfsFile CompressedFile(std::string path, ByteView bytes);

// The archive that KCORE::File::UseKFS mounts, with the data in the given order.
Bytes WriteKfs(std::span<const KfsFile> files);
