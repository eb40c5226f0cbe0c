#include "builder/data_set.h"
#include "core/format_text.h"
#include "shapes/stage.h"
#include "writers/database_source.h"

namespace
{
// The goal cameras for stunts, placed where the stages define them.
std::string GoalCameras()
{
    std::string targets, locations;
    const auto add = [](std::string& table, const std::string& name, const Vector3& place)
    { table += FormatText("vector3 %s = %g %g %g\n", name.c_str(), place.x, place.y, place.z); };
    for (const Stage& stage : Stages())
        for (const auto& [name, eye, target] : stage.goalViews)
        {
            // All four cameras of a goal aim at the same spot.
            if (name.back() <= '0' || name.back() > '9')
                add(targets, name.back() == '0' ? name.substr(0, name.size() - 1) : name, target);
            add(locations, name, eye);
        }
    return "Data.Camera {\nGoalCameraTargets {\n" + targets + "}\nGoalCameraLocations {\n" + locations +
           "}\n}\n";
}
} // namespace

void MakeFiles(DataSet& files)
{
    DatabaseSource source;
    for (const std::string& path : files.SourcesIn("database"))
    {
        const Bytes text = files.Source(path);
        source.Read(path, {reinterpret_cast<const char*>(text.data()), text.size()});
    }
    source.Read("goal cameras", GoalCameras());
    files.Add("data/Database/Rallion2.db", WritePropertyDb(source.Finish()));
}
