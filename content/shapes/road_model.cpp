#include "shapes/road_model.h"

#include "shapes/racing_line.h"

TrackAISource RoadModel(const Stage& stage)
{
    constexpr float kSection = 10.0f;      // metres
    constexpr float kCarBody = 2.0f;       // metres that the racing line leaves to the border
    constexpr float kNoResetBelow = 60.0f; // metres of radius: nobody is put down in a tight bend
    constexpr float kDrop = 0.6f;          // cars fall the last bit onto their wheels

    std::vector<Station> stations = stage.line.Stations(kSection);
    stations.pop_back(); // it is the first again
    const std::vector<float> line = RacingLine(stations, stage.driversRight - kCarBody);

    TrackAISource road;
    TrackAISource::Route& ring = road.routes.emplace_back();
    for (size_t i = 0; i < stations.size(); ++i)
    {
        const Station& station = stations[i];
        ring.sections.push_back({station.At(stage.driversLeft), station.At(stage.driversRight),
                                 station.At(line[i]),
                                 stage.line.RadiusAt(station.distance) >= kNoResetBelow});
    }
    for (const Station& place : stage.grid)
        road.startPoints.push_back({place.At(0, kDrop), place.right, place.up, place.forward});
    for (const Station& gate : stage.gates)
        road.splitPoints.push_back({gate.place, gate.At(-stage.gateHalfWidth), gate.At(stage.gateHalfWidth)});
    return road;
}
