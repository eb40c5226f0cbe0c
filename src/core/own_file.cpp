#include "core/own_file.h"

#include "core/file.h"
#include "core/file_stream.h"

#include <algorithm>

Bytes ReadOwnFile(const std::string& path, size_t atMost)
{
    const auto stream = KCORE::FileStream::Create(path, KCORE::OPEN_READ);
    if (!stream)
        return {};
    Bytes bytes(std::min(atMost, static_cast<size_t>(stream->Size())));
    bytes.resize(stream->Read(bytes.data(), bytes.size()));
    return bytes;
}
