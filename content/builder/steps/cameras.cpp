// How each car is looked at, and the laps and derbies of a stage.
#include "builder/data_set.h"
#include "shapes/car_design.h"
#include "shapes/track_cameras.h"

void MakeFiles(DataSet& files)
{
    const Bytes rigs = files.Source("cameras/rigs.ini");
    for (const std::string name : {"camera.ini", "splitcamera.ini"})
    {
        const Bytes own = files.Source("cameras/" + name);
        Bytes script = rigs;
        script.insert(script.end(), own.begin(), own.end());
        for (const CarDesign& car : CarDesigns())
            files.Add("data/cars/car_" + std::to_string(car.number) + "/" + name, script);
    }
    // A road that ends serves stunts, whose cameras follow the driver.
    for (const Stage& stage : Stages())
        if (stage.isCircuit || stage.roadHalf == 0.0f)
            files.Add(stage.folder + "data/camera.ini", ToBytes(TrackCameras(stage)));
}
