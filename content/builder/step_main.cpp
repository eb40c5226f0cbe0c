// The program around each step: STEP part-file content-folder
#include "builder/part.h"
#include "core/fatal_error.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <zlib.h>

namespace fs = std::filesystem;

namespace
{
Bytes Compress(ByteView bytes)
{
    uLongf size = compressBound(bytes.size());
    Bytes packed(size);
    const auto* source = reinterpret_cast<const Bytef*>(bytes.data());
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, source, bytes.size(), 6) != Z_OK)
        FatalError("zlib cannot compress %zu bytes", bytes.size());
    packed.resize(size);
    return packed;
}

class StepFiles : public DataSet
{
public:
    explicit StepFiles(fs::path contentFolder) : contentFolder_(std::move(contentFolder)) {}

    void Add(const std::string& path, Bytes bytes, Packing packing) override
    {
        Keep(path, std::move(bytes), packing, false);
    }
    void AddStandIn(const std::string& path, Bytes bytes, Packing packing) override
    {
        Keep(path, std::move(bytes), packing, true);
    }

    Bytes Source(const std::string& path) override
    {
        const fs::path file = contentFolder_ / path;
        read_.insert(file);
        std::ifstream in(file, std::ios::binary);
        Bytes bytes(in ? fs::file_size(file) : 0);
        if (!in.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size())))
            FatalError("Cannot read %s", file.c_str());
        return bytes;
    }

    std::vector<std::string> SourcesIn(const std::string& folder) override
    {
        // A folder's own time changes with the names in it: a new file makes the step run again.
        read_.insert(contentFolder_ / folder);
        std::vector<std::string> found;
        for (const auto& entry : fs::recursive_directory_iterator(contentFolder_ / folder))
            if (entry.is_directory())
                read_.insert(entry.path());
            else
                found.push_back(entry.path().lexically_relative(contentFolder_).generic_string());
        std::ranges::sort(found);
        return found;
    }

    void Save(const fs::path& partFile) const
    {
        const Bytes bytes = WritePart(part_);
        std::ofstream out(partFile, std::ios::binary);
        out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        if (!out.flush())
            FatalError("Cannot write %s", partFile.c_str());

        // For the build: what this part was made from.
        std::ofstream dependencies(partFile.string() + ".d");
        dependencies << partFile.string() << ":";
        for (const fs::path& file : read_)
            dependencies << " \\\n  " << file.string();
        dependencies << "\n";
    }

private:
    void Keep(const std::string& path, Bytes bytes, Packing packing, bool isStandIn)
    {
        PartFile file{
            path, static_cast<uint32_t>(bytes.size()), packing == Packing::Compressed, isStandIn, {}};
        file.stored = file.isCompressed ? Compress(bytes) : std::move(bytes);
        part_.push_back(std::move(file));
    }

    fs::path contentFolder_;
    std::set<fs::path> read_;
    Part part_;
};
} // namespace

int main(int, char** arguments)
{
    const FatalErrorHandler toTheBuildLog(
        [](const std::string& text)
        {
            std::fprintf(stderr, "%s\n", text.c_str());
            std::exit(1);
        });
    StepFiles files(arguments[2]);
    MakeFiles(files);
    files.Save(arguments[1]);
}
