#pragma once

#include "core/maths.h"

struct AIRoute;

// A piece of road between two start lines, ten metres long or so, as laps and the
// computer's drivers see it. All that counts lies on the map: x and z.
struct AISection
{
    enum Side
    {
        BESIDE = 0,
        INSIDE = 1,
        AHEAD = 2,  // beyond the next section's start line
        BEHIND = 3, // before this one's
    };
    Side Contains(const Vector3& position) const;

    // A place as part of the way between the two start lines (0 to 1), and as part of
    // the way across the road: 0 on the left border, 1 on the right.
    float AlongAt(const Vector3& position) const;
    float AcrossAt(const Vector3& position) const;
    // Metres into the road from its borders; below 0 outside.
    float LeftDistance(const Vector3& position) const { return Dot(position - leftPoint, leftNormal); }
    float RightDistance(const Vector3& position) const { return Dot(position - rightPoint, rightNormal); }
    // Metres to the right of the racing line.
    float LateralOffset(const Vector3& position) const { return Dot(position - racingPoint, directionSide); }

    // Smooth curves through the neighbouring sections, at height 0; t goes from 0 to 1.
    Vector3 InterpolateRacingLine(float t) const;
    Vector3 LanePointAt(float t, float lateral) const;

    // A point of the start line.
    Vector3 PointAcross(float lateral) const { return leftPoint + lateral * (rightPoint - leftPoint); }
    void CopyStartLine(const AISection& other);

    AISection* next = nullptr;
    AISection* prev = nullptr;
    AISection* partner = nullptr;  // where another route leaves, and the other way round
    AISection* opposite = nullptr; // the same piece of road for who drives it the other way round
    AIRoute* route = nullptr;
    int index = 0;

    Vector3 leftPoint, rightPoint;           // the ends of the start line
    Vector3 insetLeftPoint, insetRightPoint; // the same, further in
    Vector3 racingPoint;                     // where the racing line crosses it

    // Unit vectors on the map:
    Vector3 leftNormal, rightNormal; // of the borders, into the road
    Vector3 forward;                 // across the start line
    Vector3 direction;               // of the racing line
    Vector3 directionSide;           // to its right, on the map

    // As parts of the way across: where drivers may go, and the racing line.
    float minLateral = 0.0f, racingLateral = 0.5f, maxLateral = 1.0f;
    float length = 0.0f, width = 0.0f; // metres
    float distance = 0.0f;             // of the start line along the track
    float speedLimit = -1.0f;          // km/h; 1 or less is none

    float cornerRadius = 1e6f; // of the racing line
    int cornerSign = 0;        // -1 in a bend to the left, +1 to the right
    int nextCornerSign = 0;    // of this bend or the next
    float cornerMinRadius = 1e6f;

    bool resetAllowed = true; // cars may be put back here
    bool visited = false;     // by a human, in this race
    bool routeStart = false;  // of another route than the main one
};
