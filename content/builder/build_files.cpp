#include "builder/build_files.h"

#include "core/fatal_error.h"

#include <fstream>

Bytes ReadWholeFile(const std::filesystem::path& path)
{
    std::ifstream in(path, std::ios::binary);
    Bytes bytes(in ? std::filesystem::file_size(path) : 0);
    if (!in.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size())))
        FatalError("Cannot read %s", path.c_str());
    return bytes;
}

void WriteFileOfBuild(const std::filesystem::path& path, ByteView bytes)
{
    // A game that is still running keeps the old file.
    const std::filesystem::path unfinished = path.string() + ".new";
    std::ofstream out(unfinished, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out)
        FatalError("Cannot write %s", unfinished.c_str());
    std::filesystem::rename(unfinished, path);
}
