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
    std::string date; // "2026-12-31 23:45"
    int level = 0;    // from 1; 0 if the file is no replay
    int rules = 0;    // GR_DEFAULT means the level's own
};

// Twice as many would fill the scripts' memory.
constexpr size_t kMostListed = 1000;

// The newest come first. If some are deleted, older ones take their places.
std::vector<Entry> List();

// An unused name for a new replay.
std::string MakeName(std::string_view place);
// "" if the name would lead out of the folder
std::string PathOf(const std::string& name);
bool Delete(const std::string& name);
} // namespace ReplayFolder
