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

// Two games may run in one folder. While one holds this, the others wait before they write there: up to some
// seconds, in case it has been stopped. A process may hold several at once.
class FolderLock
{
public:
    FolderLock();
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;
};
} // namespace platform
