#include "builder/data_set.h"
#include "writers/database_source.h"

void MakeFiles(DataSet& files)
{
    DatabaseSource database;
    for (const std::string& path : files.SourcesIn("database"))
    {
        const Bytes text = files.Source(path);
        database.Read("content/" + path, {reinterpret_cast<const char*>(text.data()), text.size()});
    }
    files.Add("data/database/rallion2.db", WritePropertyDb(database.Finish()));
}
