#include "builder/program.h"

#include "core/fatal_error.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>

int RunInBuild(const std::function<void()>& work)
{
    const FatalErrorHandler toTheOutput(
        [](const std::string& text)
        {
            std::fprintf(stderr, "%s\n", text.c_str());
            std::exit(1);
        });
    work();
    return 0;
}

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
