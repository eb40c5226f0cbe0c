#pragma once

#include "builder/data_set.h"
#include "shapes/stage.h"

#include <functional>
#include <map>

// Adds what follows from a stage's ground alone: made once for a place that is driven both ways. `make` names
// the files from the stage's folder on.
inline void AddGroundFiles(DataSet& files,
                           const std::function<std::map<std::string, Bytes>(const Stage&)>& make)
{
    std::map<std::string, std::map<std::string, Bytes>> grounds;
    for (const Stage& stage : Stages())
    {
        const auto [known, isNew] = grounds.try_emplace(stage.ground.empty() ? stage.folder : stage.ground);
        if (isNew)
            known->second = make(stage);
        for (const auto& [name, bytes] : known->second)
            files.Add(stage.folder + name, bytes);
    }
}
