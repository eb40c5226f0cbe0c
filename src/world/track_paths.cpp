#include "world/track_paths.h"

#include "core/fatal_error.h"

#include <vector>

StageTable StageTable::FromPath(const std::string& stagePath)
{
    // In "data/Tracks/Forest/Forest1/A/", the first two folders are not part of the names.
    std::vector<std::string> folders(1);
    for (const char c : stagePath)
        if (c == '/' || c == '\\')
            folders.emplace_back();
        else
            folders.back() += c;
    if (folders.size() < 6)
        FatalError("Stage path \"%s\": expected five folders, each followed by a slash", stagePath.c_str());
    return {folders[2], folders[3], folders[4]};
}
