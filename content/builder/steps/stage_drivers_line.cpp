// The road for computer drivers: in sections with a racing line, or as the area between two lines.
#include "builder/data_set.h"
#include "shapes/road_model.h"
#include "writers/script_text.h"

namespace
{
// Two closed lines of points, given in metres to the right of the course.
std::string BorderLines(const Course& course, float left, float right)
{
    constexpr int kPoints = 64;
    std::string script = "Count = 2\nSplines = {\n";
    for (const auto& [name, side] : {std::pair{"AIBorderLineRight", right}, {"AIBorderLineLeft", left}})
    {
        script += std::string("  ") + name + " = {\n    Count = " + std::to_string(kPoints) +
                  ",\n    ControlPoints = {\n";
        for (int i = 0; i < kPoints; ++i)
            script += "      " +
                      ScriptText(course.At(course.Length() * static_cast<float>(i) / kPoints).At(side)) +
                      ",\n";
        script += "    },\n  },\n";
    }
    return script + "}\n";
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
        if (stage.isCircuit)
            files.Add(stage.folder + "data/trackai.bin", WriteTrackAI(RoadModel(stage)));
        else
            files.Add(stage.folder + "data/splines.ai",
                      ToBytes(BorderLines(stage.line, stage.driversLeft, stage.driversRight)));
}
