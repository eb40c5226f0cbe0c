#include "builder/data_set.h"

// Files in content/data/ already have the game's own paths and are packed unchanged.
void MakeFiles(DataSet& files)
{
    for (const std::string& path : files.SourcesIn("data"))
        files.Add(path, files.Source(path));
}
