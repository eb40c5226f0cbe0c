#pragma once

#include <string>

// Names on disk are found without regard to case and with either slash, parent
// folders included: to the game "SaveGame/a.dat" and "Savegame\A.dat" are one file.
namespace platform
{
// The file's own spelling, "" when there is none. Folders and devices are no files.
std::string FindFile(const std::string& name);

// Where a new file of that name belongs: an existing file's own spelling, else a
// name in lower case. Folders keep the spelling that they have, or are given.
std::string PathForNewFile(const std::string& name);

// Makes the folder and those above it that are missing. False when that failed.
[[nodiscard]] bool MakeFolder(const std::string& name);
} // namespace platform
