#include "support/work_folder.h"

#include <cstdlib>
#include <stdexcept>

namespace fs = std::filesystem;

namespace
{
const fs::path startFolder = fs::current_path();
}

const fs::path& WorkFolder::StartFolder()
{
    return startFolder;
}

WorkFolder::WorkFolder() : previous_(fs::current_path())
{
    std::string name = fs::temp_directory_path() / "rallion-XXXXXX";
    if (!mkdtemp(name.data()))
        throw std::runtime_error("cannot create " + name);
    folder_ = name;
    fs::current_path(folder_);
}

WorkFolder::~WorkFolder()
{
    std::error_code error;
    fs::current_path(previous_, error);
    fs::remove_all(folder_, error);
}
