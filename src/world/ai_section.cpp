#include "world/ai_section.h"

namespace
{
Vector3 OnMap(const Vector3& v)
{
    return {v.x, 0, v.z};
}

// Positive if the point is to the right when looking from a to b.
float RightOf(const Vector3& a, const Vector3& b, const Vector3& point)
{
    return (b.z - a.z) * (point.x - a.x) - (b.x - a.x) * (point.z - a.z);
}
} // namespace

AISection::Side AISection::Contains(const Vector3& position) const
{
    const Vector3 &nextLeft = next->leftPoint, &nextRight = next->rightPoint;
    if (RightOf(nextRight, nextLeft, position) > 0)
        return AHEAD;
    if (RightOf(leftPoint, rightPoint, position) > 0)
        return BEHIND;
    const bool isBetween =
        RightOf(leftPoint, nextLeft, position) >= 0 && RightOf(nextRight, rightPoint, position) >= 0;
    return isBetween ? INSIDE : BESIDE;
}

float AISection::AlongAt(const Vector3& position) const
{
    const float in = Dot(position - leftPoint, forward);
    const float left = Dot(next->leftPoint - position, next->forward);
    return in + left == 0 ? 0 : in / (in + left);
}

float AISection::AcrossAt(const Vector3& position) const
{
    const float left = LeftDistance(position), right = RightDistance(position);
    return left + right == 0 ? 0.5f : left / (left + right);
}

Vector3 AISection::InterpolateRacingLine(float t) const
{
    return OnMap(CatmullRom(prev->racingPoint, racingPoint, next->racingPoint, next->next->racingPoint, t));
}

Vector3 AISection::LanePointAt(float t, float lateral) const
{
    return OnMap(CatmullRom(prev->PointAcross(lateral), PointAcross(lateral), next->PointAcross(lateral),
                            next->next->PointAcross(lateral), t));
}

void AISection::CopyStartLine(const AISection& other)
{
    leftPoint = other.leftPoint;
    rightPoint = other.rightPoint;
    insetLeftPoint = other.insetLeftPoint;
    insetRightPoint = other.insetRightPoint;
    racingPoint = other.racingPoint;
}
