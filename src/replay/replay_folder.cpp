#include "replay/replay_folder.h"

#include "core/file.h"
#include "core/path_name.h"
#include "replay/replay_file.h"

#include <algorithm>
#include <cctype>
#include <ctime>
#include <filesystem>
#include <functional>
#include <sys/stat.h>
#include <tuple>

namespace fs = std::filesystem;

namespace
{
constexpr const char* kFolder = "Replays";
constexpr const char* kExtension = ".rep";
constexpr std::string_view kDatePattern = " 0000-00-00 0000"; // at the end of a name

// For generated names: characters that any file system accepts.
bool IsPlain(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == ' ' || c == '-';
}

bool LeadsElsewhere(char c)
{
    return c == '/' || c == '\\' || c == '\0';
}

std::string Format(std::time_t time, const char* format)
{
    char text[32];
    std::tm parts{};
    localtime_r(&time, &parts);
    return {text, std::strftime(text, sizeof text, format, &parts)};
}

bool EndsWithDate(std::string_view name)
{
    return name.size() > kDatePattern.size() &&
           std::ranges::equal(name.substr(name.size() - kDatePattern.size()), kDatePattern,
                              [](char c, char wanted) {
                                  return wanted == '0' ? std::isdigit(static_cast<unsigned char>(c))
                                                       : c == wanted;
                              });
}

bool IsReplay(const fs::directory_entry& entry)
{
    const fs::path& path = entry.path();
    std::error_code error; // the file may be gone by now
    return entry.is_regular_file(error) && EqualsIgnoringCase(path.extension().string(), kExtension) &&
           !ReplayFolder::PathOf(path.stem().string()).empty();
}

// From the name, or else from the file system.
std::string DateOf(const fs::path& file)
{
    const std::string name = file.stem().string();
    if (EndsWithDate(name))
        return name.substr(name.size() - kDatePattern.size() + 1).insert(13, ":");
    struct stat status
    {
    };
    stat(file.c_str(), &status);
    return Format(status.st_mtime, "%Y-%m-%d %H:%M");
}
} // namespace

std::vector<ReplayFolder::Entry> ReplayFolder::List()
{
    std::vector<Entry> entries;
    std::error_code error;
    for (fs::directory_iterator file(kFolder, error); !error && file != fs::directory_iterator();
         file.increment(error))
        if (IsReplay(*file))
            entries.push_back({file->path().stem().string(), DateOf(file->path())});
    std::ranges::sort(entries, std::greater(),
                      [](const Entry& entry) { return std::tie(entry.date, entry.name); });
    entries.resize(std::min(entries.size(), kMostListed));
    for (Entry& entry : entries)
    {
        const PreRace race = ReplayFile::ReadRace(PathOf(entry.name));
        entry.level = race.level;
        entry.rules = race.rules;
    }
    return entries;
}

std::string ReplayFolder::MakeName(std::string_view place)
{
    std::string name(place);
    std::erase_if(name, [](char c) { return !IsPlain(c); });
    const std::string date = Format(std::time(nullptr), " %Y-%m-%d %H%M");
    // Two throws may be saved within a minute.
    std::string number;
    for (int i = 2; !KCORE::File::FindOnDisk(PathOf(name + number + date)).empty(); ++i)
        number = " " + std::to_string(i);
    return name + number + date;
}

std::string ReplayFolder::PathOf(const std::string& name)
{
    if (name.empty() || std::ranges::any_of(name, LeadsElsewhere))
        return {};
    return std::string(kFolder) + "/" + name + kExtension;
}

bool ReplayFolder::Delete(const std::string& name)
{
    const std::string path = KCORE::File::FindOnDisk(PathOf(name));
    return !path.empty() && std::remove(path.c_str()) == 0;
}
