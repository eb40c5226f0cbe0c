#pragma once

#include <filesystem>

// Makes an empty folder the working folder for as long as the object lives, so that tests use the game's own
// file names: "SaveGame/options.cfg".
class WorkFolder
{
public:
    WorkFolder();
    ~WorkFolder();
    WorkFolder(const WorkFolder&) = delete;
    WorkFolder& operator=(const WorkFolder&) = delete;

    const std::filesystem::path& Path() const { return folder_; }
    static const std::filesystem::path& StartFolder(); // where the test program was started

private:
    std::filesystem::path previous_;
    std::filesystem::path folder_;
};
