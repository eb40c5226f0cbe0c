// Grass, flowers and reeds.
#include "builder/data_set.h"
#include "shapes/planting.h"

void MakeFiles(DataSet& files)
{
    for (const Stage& stage : Stages())
    {
        const std::vector<Patch> patches = stage.shape();
        const GroundFinder ground(patches);
        const Shade shade(WithShades(patches, StandingTrees(stage, ground)));
        PlantFiles plants = WritePlants(PlantsOf(stage, ground, shade));
        files.Add(stage.folder + "geometry/plant_vdb.gen", std::move(plants.tree));
        files.Add(stage.folder + "geometry/plant_geom.w32", std::move(plants.geometry));
        files.Add(stage.folder + "lighting/plantcolors_w1.w32", std::move(plants.colours));
    }
}
