#include "pine_hollow.h"

#include "shapes/circuit.h"

namespace pine_hollow
{
const float kHalfWidth = circuit::kHalfWidth;

float Length()
{
    return circuit::Line().Length();
}

Place At(float distance)
{
    const Station station = circuit::Line().At(distance);
    return {station.place, station.forward, station.right, station.up, circuit::Line().RadiusAt(distance)};
}

Nearest FindNearest(const Vector3& point)
{
    const Course::Nearest nearest = circuit::Line().FindNearest(point.x, point.z);
    return {nearest.distance, nearest.away};
}
} // namespace pine_hollow
