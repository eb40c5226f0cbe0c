#pragma once

#include "core/byte_reader.h"

#include <span>
#include <string>

// One file for an archive, its data as it will be stored.
struct KfsFile
{
    std::string path; // in some folder; any case, either slash
    Bytes stored;
    uint32_t size = 0; // as the game sees it
    bool isCompressed = false;
    uint8_t numCopies = 0; // how often the data stands again, for disks that seek slowly
};

KfsFile StoredFile(std::string path, Bytes bytes);
KfsFile CompressedFile(std::string path, ByteView bytes);

// The archive that KCORE::File::UseKFS mounts; the data stands in the order given.
Bytes WriteKfs(std::span<const KfsFile> files);
