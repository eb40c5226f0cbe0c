#include "builder/data_set.h"

// What lies below content/data/ has the game's own paths and goes in as it is.
void MakeFiles(DataSet& files)
{
    for (const std::string& path : files.SourcesIn("data"))
        files.Add(path, files.Source(path));
}
