#pragma once

#include <filesystem>

// An empty folder that is the working folder for as long as the object lives, so
// that tests use the game's own names: "SaveGame/options.cfg".
class WorkFolder
{
public:
    WorkFolder();
    ~WorkFolder();
    WorkFolder(const WorkFolder&) = delete;
    WorkFolder& operator=(const WorkFolder&) = delete;

    const std::filesystem::path& Path() const { return folder_; }
    static const std::filesystem::path& StartFolder(); // the test program's

private:
    std::filesystem::path previous_;
    std::filesystem::path folder_;
};
