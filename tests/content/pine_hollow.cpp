#include "pine_hollow.h"

#include "shapes/stage.h"

namespace pine_hollow
{
namespace
{
const Course& Line()
{
    return Stages().front().line;
}
} // namespace

float Length()
{
    return Line().Length();
}

Place At(float distance)
{
    const Station station = Line().At(distance);
    return {station.place, station.forward, station.right, station.up, Line().RadiusAt(distance)};
}

Nearest FindNearest(const Vector3& point)
{
    const Course::Nearest nearest = Line().FindNearest(point.x, point.z);
    return {nearest.distance, nearest.away};
}
} // namespace pine_hollow
