#pragma once

#include "core/maths.h"

struct AIRoute;

// A piece of road between two start lines, about ten metres long, used for lap counting and computer drivers.
// Everything here is on the map: x and z.
struct AISection
{
    enum Side
    {
        BESIDE = 0,
        INSIDE = 1,
        AHEAD = 2,  // past the next section's start line
        BEHIND = 3, // before its own
    };
    Side Contains(const Vector3& position) const;

    // A position in the section: 0 to 1 from this start line to the next, and 0 to 1 from the left border to
    // the right.
    float AlongAt(const Vector3& position) const;
    float AcrossAt(const Vector3& position) const;
    // Metres inside the border; negative outside.
    float LeftDistance(const Vector3& position) const { return Dot(position - leftPoint, leftNormal); }
    float RightDistance(const Vector3& position) const { return Dot(position - rightPoint, rightNormal); }
    // Metres to the right of the racing line.
    float LateralOffset(const Vector3& position) const { return Dot(position - racingPoint, directionSide); }

    // Smooth curves through the neighbouring sections, at height 0; t runs from 0 to 1.
    Vector3 InterpolateRacingLine(float t) const;
    Vector3 LanePointAt(float t, float lateral) const;

    // A point on the start line, 0 (left) to 1 (right).
    Vector3 PointAcross(float lateral) const { return leftPoint + lateral * (rightPoint - leftPoint); }
    void CopyStartLine(const AISection& other);

    AISection* next = nullptr;
    AISection* prev = nullptr;
    AISection* partner = nullptr;  // at a fork, the section on the other route
    AISection* opposite = nullptr; // the same piece of road in the other direction
    AIRoute* route = nullptr;
    int index = 0;

    Vector3 leftPoint, rightPoint;           // ends of the start line
    Vector3 insetLeftPoint, insetRightPoint; // the same, with a margin
    Vector3 racingPoint;                     // where the racing line crosses the start line

    // Unit vectors on the map:
    Vector3 leftNormal, rightNormal; // from the borders into the road
    Vector3 forward;                 // at right angles to the start line
    Vector3 direction;               // of the racing line
    Vector3 directionSide;           // to its right

    // Limits for drivers and the racing line, 0 (left border) to 1 (right border).
    float minLateral = 0.0f, racingLateral = 0.5f, maxLateral = 1.0f;
    float length = 0.0f, width = 0.0f; // m
    float distance = 0.0f;             // m from the finish line to this start line
    float speedLimit = -1.0f;          // km/h; none if 1 or less

    float cornerRadius = 1e6f; // of the racing line
    int cornerSign = 0;        // -1 in a left-hand corner, 1 in a right-hand one
    int nextCornerSign = 0;    // of this corner, or the next one on a straight
    float cornerMinRadius = 1e6f;

    bool resetAllowed = true; // cars may be reset here
    bool visited = false;     // by a human, in this race
    bool routeStart = false;  // first section of a route other than the main road
};
