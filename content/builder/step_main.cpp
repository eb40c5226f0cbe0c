// The main function of every step: STEP part-file content-folder.
#include "art/at_once.h"
#include "builder/build_files.h"
#include "builder/data_set.h"
#include "builder/part.h"

#include <algorithm>
#include <set>

namespace fs = std::filesystem;

namespace
{
// A path as Make writes it: spaces are escaped.
std::string Escaped(const fs::path& path)
{
    std::string escaped;
    for (const char c : path.string())
        escaped += c == ' ' ? "\\ " : std::string(1, c);
    return escaped;
}

class StepFiles : public DataSet
{
public:
    // The build treats an empty dependency list as a missing one, so the program itself is always in it.
    StepFiles(fs::path contentFolder, fs::path program)
        : contentFolder_(std::move(contentFolder)), read_{std::move(program)}
    {
    }

    void Add(const std::string& path, Bytes bytes, Packing packing) override
    {
        added_.push_back({path, std::move(bytes), packing});
    }

    Bytes Source(const std::string& path) override
    {
        read_.insert(contentFolder_ / path);
        return ReadWholeFile(contentFolder_ / path);
    }

    std::vector<std::string> SourcesIn(const std::string& folder) override
    {
        // A folder's modification time changes with its list of files: adding one makes the step run again.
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

    void Save(const fs::path& partFile)
    {
        Part part(added_.size());
        ForAllAtOnce(static_cast<int>(part.size()), [&](int i) { part[i] = Packed(std::move(added_[i])); });
        WriteFileOfBuild(partFile, WritePart(part));

        // The dependency file, which tells the build what this part was made from.
        std::string dependencies = Escaped(partFile) + ":";
        for (const fs::path& file : read_)
            dependencies += " \\\n  " + Escaped(file);
        WriteFileOfBuild(partFile.string() + ".d", ToBytes(dependencies + "\n"));
    }

private:
    struct Added
    {
        std::string path;
        Bytes bytes;
        Packing packing;
    };

    static KfsFile Packed(Added added)
    {
        return added.packing == Packing::Compressed ? CompressedFile(added.path, added.bytes)
                                                    : StoredFile(added.path, std::move(added.bytes));
    }

    fs::path contentFolder_;
    std::set<fs::path> read_;
    std::vector<Added> added_;
};
} // namespace

int main(int, char** arguments)
{
    StepFiles files(arguments[2], arguments[0]);
    MakeFiles(files);
    files.Save(arguments[1]);
}
