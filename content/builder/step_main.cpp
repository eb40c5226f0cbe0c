// The program around each step: STEP part-file content-folder
#include "builder/data_set.h"
#include "builder/part.h"
#include "builder/program.h"

#include <algorithm>
#include <set>

namespace fs = std::filesystem;

namespace
{
class StepFiles : public DataSet
{
public:
    // The build takes an empty list of what was read for a missing one, so the program is in it.
    StepFiles(fs::path contentFolder, fs::path program)
        : contentFolder_(std::move(contentFolder)), read_{std::move(program)}
    {
    }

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
        read_.insert(contentFolder_ / path);
        return ReadWholeFile(contentFolder_ / path);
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
        WriteFileOfBuild(partFile, WritePart(part_));

        // For the build: what this part was made from.
        std::string dependencies = partFile.string() + ":";
        for (const fs::path& file : read_)
            dependencies += " \\\n  " + file.string();
        WriteFileOfBuild(partFile.string() + ".d", ToBytes(dependencies + "\n"));
    }

private:
    void Keep(const std::string& path, Bytes bytes, Packing packing, bool isStandIn)
    {
        PartFile file;
        static_cast<KfsFile&>(file) =
            packing == Packing::Compressed ? CompressedFile(path, bytes) : StoredFile(path, std::move(bytes));
        file.isStandIn = isStandIn;
        part_.push_back(std::move(file));
    }

    fs::path contentFolder_;
    std::set<fs::path> read_;
    Part part_;
};
} // namespace

int main(int, char** arguments)
{
    return RunInBuild(
        [&]
        {
            StepFiles files(arguments[2], arguments[0]);
            MakeFiles(files);
            files.Save(arguments[1]);
        });
}
