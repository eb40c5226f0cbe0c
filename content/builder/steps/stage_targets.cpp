// What the stunt rules measure by: named goals, rings and lines.
#include "builder/data_set.h"
#include "shapes/stage.h"
#include "writers/script_text.h"

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        if (stage.targets.empty())
            continue;
        std::string script = "Dummies = {\n";
        for (const auto& [name, place] : stage.targets)
            script += "  " + name + " = { Position = " + ScriptText(place.place) +
                      ",\n    Orientation = { x = " + ScriptText(place.right) +
                      ", y = " + ScriptText(place.up) + ", z = " + ScriptText(place.forward) + " } },\n";
        files.Add(stage.folder + "data/dummies.ked", ToBytes(script + "}\n"));
    }
}
