// Packs the output of all steps into the archive: PACK archive part-file...
#include "builder/build_files.h"
#include "builder/part.h"

namespace fs = std::filesystem;

int main(int count, char** arguments)
{
    std::vector<std::pair<std::string, Part>> parts;
    for (const fs::path part : std::vector(arguments + 2, arguments + count))
        parts.emplace_back(part.stem().string(), ReadPart(ReadWholeFile(part), part.string()));
    WriteFileOfBuild(arguments[1], WriteKfs(Merge(std::move(parts))));
}
