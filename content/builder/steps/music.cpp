#include "builder/data_set.h"
#include "synth/songs.h"
#include "writers/ogg_writer.h"

namespace
{
// In a race engines come first, and crashes before them.
Sound ForRaces(Sound song)
{
    for (float& sample : song.samples)
        sample *= 0.7f; // 3 dB
    return song;
}
} // namespace

void MakeFiles(DataSet& files)
{
    files.Add("data/music/rust_parade.ogg", WriteOgg(songs::RustParade()), Packing::Stored);
    files.Add("data/music/gravel_teeth.ogg", WriteOgg(ForRaces(songs::GravelTeeth())), Packing::Stored);
    files.Add("data/sound/menu/podium.ogg", WriteOgg(songs::PodiumTune()));
}
