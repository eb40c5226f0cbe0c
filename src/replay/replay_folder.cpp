#include "replay/replay_folder.h"

#include "core/file.h"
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

bool IsAllowed(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == ' ' || c == '-';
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

// As the name says, or else the disk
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
        if (const fs::path& path = file->path();
            path.extension() == kExtension && !PathOf(path.stem().string()).empty())
            entries.push_back({path.stem().string(), ReplayFile::ReadLevel(path.string()), DateOf(path)});
    std::ranges::sort(entries, std::greater(),
                      [](const Entry& entry) { return std::tie(entry.date, entry.name); });
    return entries;
}

std::string ReplayFolder::MakeName(std::string_view place)
{
    std::string name(place);
    std::erase_if(name, [](char c) { return !IsAllowed(c); });
    return name + Format(std::time(nullptr), " %Y-%m-%d %H%M");
}

std::string ReplayFolder::PathOf(const std::string& name)
{
    if (name.empty() || !std::ranges::all_of(name, IsAllowed))
        return {};
    return std::string(kFolder) + "/" + name + kExtension;
}

bool ReplayFolder::Delete(const std::string& name)
{
    const std::string path = KCORE::File::FindOnDisk(PathOf(name));
    return !path.empty() && std::remove(path.c_str()) == 0;
}
