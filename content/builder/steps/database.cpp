#include "builder/data_set.h"
#include "writers/database_source.h"

void MakeFiles(DataSet& files)
{
    DatabaseSource source;
    for (const std::string& path : files.SourcesIn("database"))
    {
        const Bytes text = files.Source(path);
        source.Read(path, {reinterpret_cast<const char*>(text.data()), text.size()});
    }
    files.Add("data/Database/Rallion2.db", WritePropertyDb(source.Finish()));
}
