#pragma once

#include <string>

// File names on disk are matched regardless of case and with either slash, including parent folders: to the
// game "SaveGame/a.dat" and "Savegame\A.dat" are the same file.
namespace platform
{
// The file's actual spelling, or "" if there is none. Folders and devices do not count as files.
std::string FindFile(const std::string& name);

// The path for writing a file of that name: an existing file keeps its spelling, a new one gets a lower-case
// name. Folders keep their spelling, and new ones are spelled as given.
std::string PathForNewFile(const std::string& name);

// Creates the folder and any missing parents. False on failure.
[[nodiscard]] bool MakeFolder(const std::string& name);
} // namespace platform
