#include "builder/data_set.h"
#include "synth/songs.h"
#include "writers/ogg_writer.h"

#include <thread>

namespace
{
// Menus and races play both songs, so they are equally loud. In a race engines come first, and crashes
// before them.
Sound BehindEngines(Sound song)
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
        const std::jthread first([&] { menu = WriteOgg(BehindEngines(songs::RustParade())); });
        const std::jthread second([&] { race = WriteOgg(BehindEngines(songs::GravelTeeth())); });
        podium = WriteOgg(songs::PodiumTune());
    }
    files.Add("data/music/rust_parade.ogg", std::move(menu), Packing::Stored);
    files.Add("data/music/gravel_teeth.ogg", std::move(race), Packing::Stored);
    files.Add("data/sound/menu/podium.ogg", std::move(podium));
}
