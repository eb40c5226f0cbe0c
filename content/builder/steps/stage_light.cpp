// The light of a stage: on its ground, and on the cars that stand there.
#include "art/stage_light.h"
#include "builder/data_set.h"
#include "shapes/stage.h"
#include "writers/dds_writer.h"

#include <cstdio>

namespace
{
std::string Harmonics()
{
    std::string script;
    for (int i = 0; i < 3; ++i)
    {
        const Vector4& c = stage_light::Sky()[i];
        char line[96];
        std::snprintf(line, sizeof line, "%c = { %.4f, %.4f, %.4f, %.4f }\n", "rgb"[i], c.x, c.y, c.z, c.w);
        script += line;
    }
    return script;
}
} // namespace

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        const std::vector<uint32_t> light(64 * 64, ToArgb(stage_light::On({0, 1, 0}, 1, 1)));
        files.Add(stage.folder + "lighting/lightmap1_w1.dds", WriteDds(64, 64, {light}, DdsFormat::Dxt1));
        files.Add(stage.folder + "lighting/sh_w1.ini", ToBytes(Harmonics()));
    }
}
