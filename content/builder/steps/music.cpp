#include "builder/data_set.h"
#include "synth/songs.h"
#include "writers/ogg_writer.h"

void MakeFiles(DataSet& files)
{
    files.Add("data/music/rust_parade.ogg", WriteOgg(songs::RustParade()), Packing::Stored);
    files.Add("data/music/gravel_teeth.ogg", WriteOgg(songs::GravelTeeth()), Packing::Stored);
}
