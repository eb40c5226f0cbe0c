// The acoustics of a stage: a map of reverb and wind.
#include "builder/cell_map.h"
#include "builder/data_set.h"
#include "shapes/stage.h"

#include <cmath>

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        const auto soundAt = [&stage](float x, float z)
        {
            int number = 0;
            for (const Stage::Sound& sound : stage.sounds)
                if (std::hypot(sound.place.x - x, sound.place.z - z) < sound.radius)
                    number = sound.number;
            return number;
        };
        files.Add(stage.folder + "data/effectmap.4b", CellMap(kMapSide / 2, soundAt));
    }
}
