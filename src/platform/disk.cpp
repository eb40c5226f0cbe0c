#include "platform/disk.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <strings.h>
#include <sys/file.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace
{
int lockHolders = 0, lockedFolder = -1;

// The entry's actual spelling in this folder, or "" if there is none.
fs::path FindEntry(const fs::path& folder, const fs::path& name)
{
    std::error_code error;
    if (fs::exists(folder / name, error))
        return name;
    fs::directory_iterator entry(folder.empty() ? "." : folder, error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error))
        if (strcasecmp(entry->path().filename().c_str(), name.c_str()) == 0)
            return entry->path().filename();
    return {};
}

std::string LowerCase(std::string text)
{
    std::transform(text.begin(), text.end(), text.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; });
    return text;
}

fs::path WithSlashes(std::string name)
{
    std::replace(name.begin(), name.end(), '\\', '/');
    return name;
}

// Keeps the spelling of whatever parts of the path exist already.
fs::path InExistingSpelling(const fs::path& wanted)
{
    fs::path path;
    for (const fs::path& part : wanted)
    {
        const fs::path entry = FindEntry(path, part);
        path /= entry.empty() ? part : entry;
    }
    return path;
}
} // namespace

namespace platform
{
std::string FindFile(const std::string& name)
{
    const fs::path wanted = WithSlashes(name);
    std::error_code error;
    if (fs::is_regular_file(wanted, error))
        return wanted;

    fs::path found;
    for (const fs::path& part : wanted)
    {
        const fs::path entry = FindEntry(found, part);
        if (entry.empty())
            return "";
        found /= entry;
    }
    return fs::is_regular_file(found, error) ? found.string() : "";
}

std::string PathForNewFile(const std::string& name)
{
    const fs::path wanted = WithSlashes(name);
    const fs::path folder = InExistingSpelling(wanted.parent_path());
    const fs::path known = FindEntry(folder, wanted.filename());
    return folder / (known.empty() ? fs::path(LowerCase(wanted.filename())) : known);
}

bool MakeFolder(const std::string& name)
{
    const fs::path folder = InExistingSpelling(WithSlashes(name));
    std::error_code error;
    fs::create_directories(folder, error);
    return fs::is_directory(folder, error);
}

FolderLock::FolderLock()
{
    constexpr int kTries = 500, kPause = 10'000; // microseconds
    if (lockHolders++ > 0)
        return;
    lockedFolder = open(".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    for (int i = 0; i < kTries && flock(lockedFolder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++i)
        usleep(kPause);
}

FolderLock::~FolderLock()
{
    if (--lockHolders == 0)
        close(lockedFolder);
}
} // namespace platform
