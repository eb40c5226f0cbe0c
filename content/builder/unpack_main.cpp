// Extracts a step's output, for a look at the files: UNPACK part-file folder.
#include "builder/build_files.h"
#include "builder/part.h"

#include <cstdio>
#include <zlib.h>

namespace fs = std::filesystem;

namespace
{
Bytes Unpacked(const KfsFile& file)
{
    if (!file.isCompressed)
        return file.stored;
    Bytes bytes(file.size);
    uLongf size = file.size;
    uncompress(reinterpret_cast<Bytef*>(bytes.data()), &size,
               reinterpret_cast<const Bytef*>(file.stored.data()), file.stored.size());
    return bytes;
}
} // namespace

int main(int count, char** arguments)
{
    if (count != 3)
    {
        std::puts("unpack PART-FILE FOLDER");
        return 1;
    }
    for (const KfsFile& file : ReadPart(ReadWholeFile(arguments[1]), arguments[1]))
    {
        const fs::path path = fs::path(arguments[2]) / file.path;
        fs::create_directories(path.parent_path());
        WriteFileOfBuild(path, Unpacked(file));
        std::puts(path.c_str());
    }
}
