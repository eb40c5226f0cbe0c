#pragma once

#include <string>
#include <string_view>
#include <vector>

// The replays that the player saved: files in the folder Replays. The game names them after the place and
// time; players may rename them.
namespace ReplayFolder
{
struct Entry
{
    std::string name;
    int level = 0;    // from 1; 0 if the file is no replay
    int rules = 0;    // GR_DEFAULT means the level's own
    std::string date; // "2026-12-31 23:45"
};

std::vector<Entry> List(); // newest first

// An unused name for a new replay.
std::string MakeName(std::string_view place);
// "" if the name would lead out of the folder
std::string PathOf(const std::string& name);
bool Delete(const std::string& name);
} // namespace ReplayFolder
