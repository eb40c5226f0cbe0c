#include "content/road.h"

#include "shapes/stage.h"

float RoadLength()
{
    return Stages().front().line.Length();
}

Matrix4 RoadAt(float distance)
{
    const Station station = Stages().front().line.At(distance);
    Matrix4 place;
    place.SetRow(0, station.right);
    place.SetRow(1, station.up);
    place.SetRow(2, station.forward);
    place.SetTranslation(station.place);
    return place;
}
