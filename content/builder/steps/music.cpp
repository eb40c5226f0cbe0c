#include "builder/data_set.h"
#include "synth/songs.h"
#include "writers/ogg_writer.h"

#include <thread>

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
    Bytes menu, race, podium;
    {
        const std::jthread first([&] { menu = WriteOgg(songs::RustParade()); });
        const std::jthread second([&] { race = WriteOgg(ForRaces(songs::GravelTeeth())); });
        podium = WriteOgg(songs::PodiumTune());
    }
    files.Add("data/music/rust_parade.ogg", std::move(menu), Packing::Stored);
    files.Add("data/music/gravel_teeth.ogg", std::move(race), Packing::Stored);
    files.Add("data/sound/menu/podium.ogg", std::move(podium));
}
