#pragma once

#include <string>
#include <string_view>
#include <vector>

// The recordings that the player has kept: files in the folder Replays. The game makes their names, of the
// place and the time; he may give them others.
namespace ReplayFolder
{
struct Entry
{
    std::string name;
    int level = 0;    // where the race was; 0 for what is no recording
    int rules = 0;    // GR_DEFAULT has those of the level
    std::string date; // "2026-12-31 23:45"
};

std::vector<Entry> List(); // newest first

// For a recording that is kept now; no other has it.
std::string MakeName(std::string_view place);
// "" for a name that would lead out of the folder.
std::string PathOf(const std::string& name);
bool Delete(const std::string& name);
} // namespace ReplayFolder
