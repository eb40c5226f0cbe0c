// The starting grid and the timing lines.
#include "builder/data_set.h"
#include "shapes/stage.h"
#include "writers/script_text.h"

namespace
{
std::string StartPoints(const std::vector<Station>& grid)
{
    std::string script = "Startpoints = {\n  Count = " + std::to_string(grid.size()) + ",\n";
    for (const Station& place : grid)
        script += "  { Position = " + ScriptText(place.At(0, Stage::kGridHeight)) +
                  ",\n    Orientation = { x = " + ScriptText(place.right) + ", y = " + ScriptText(place.up) +
                  ", z = " + ScriptText(place.forward) + " } },\n";
    return script + "}\n";
}

std::string SplitPoints(const Stage& stage)
{
    std::string script = "Count = " + std::to_string(stage.gates.size()) + "\nSplitpoints = {\n";
    for (const Station& gate : stage.gates)
        script += "  { Position = " + ScriptText(gate.place) +
                  ", Left = " + ScriptText(gate.At(-stage.gateHalfWidth)) +
                  ", Right = " + ScriptText(gate.At(stage.gateHalfWidth)) + " },\n";
    return script + "}\n";
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        files.Add(stage.folder + "data/startpoints.ked", ToBytes(StartPoints(stage.grid)));
        if (!stage.gates.empty())
            files.Add(stage.folder + "data/splitpoints.ked", ToBytes(SplitPoints(stage)));
    }
}
