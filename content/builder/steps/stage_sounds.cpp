// The acoustics of a stage: a map of reverb and wind.
#include "builder/data_set.h"
#include "shapes/stage.h"

#include <cmath>

namespace
{
constexpr int kSide = 256; // 4 m per cell

Bytes EffectMap(const Stage& stage)
{
    Bytes cells(kSide * kSide / 2);
    for (int row = 0; row < kSide; ++row)
        for (int column = 0; column < kSide; ++column)
        {
            const auto along = [](int i)
            { return ((static_cast<float>(i) + 0.5f) / kSide - 0.5f) * kMapSide; };
            int number = 0;
            for (const Stage::Sound& sound : stage.sounds)
                if (std::hypot(sound.place.x - along(column), sound.place.z + along(row)) < sound.radius)
                    number = sound.number;
            const int cell = row * kSide + column;
            cells[cell / 2] |= static_cast<std::byte>(number << (cell % 2 * 4));
        }
    return cells;
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
        files.Add(stage.folder + "data/effectmap.4b", EffectMap(stage));
}
