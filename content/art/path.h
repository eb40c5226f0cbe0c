#pragma once

#include "core/maths.h"

#include <vector>

// Closed polygons, filled by the non-zero winding rule: outlines in the opposite direction cut holes.
class Path
{
public:
    Path& MoveTo(Vector2 point);
    Path& LineTo(Vector2 point);
    Path& CurveTo(Vector2 control, Vector2 end);                    // quadratic
    Path& CurveTo(Vector2 control1, Vector2 control2, Vector2 end); // cubic
    Path& Add(const Path& other);

    // x' = xx x + xy y + dx, y' = yx x + yy y + dy
    Path Transformed(float xx, float xy, float yx, float yy, float dx, float dy) const;
    Path Moved(float dx, float dy) const { return Transformed(1, 0, 0, 1, dx, dy); }
    Path Scaled(float sx, float sy) const { return Transformed(sx, 0, 0, sy, 0, 0); }
    Path Turned(float angle, Vector2 centre = {}) const; // clockwise, as y points down

    // The outline of a stroke with a round pen. An open line does not return to its start.
    Path Outlined(float width, bool isOpen = false) const;

    const std::vector<std::vector<Vector2>>& Outlines() const { return outlines_; }
    struct Box
    {
        float left, top, right, bottom;
    };
    Box Bounds() const;

private:
    std::vector<std::vector<Vector2>> outlines_;
};

Path Polygon(std::initializer_list<Vector2> points);
// A closed Catmull-Rom spline through all points.
Path SmoothPolygon(const std::vector<Vector2>& points);
Path Rectangle(float left, float top, float width, float height);
Path RoundedRectangle(float left, float top, float width, float height, float radius);
Path Ellipse(Vector2 centre, float radiusX, float radiusY);
Path Circle(Vector2 centre, float radius);
Path Ring(Vector2 centre, float outerRadius, float innerRadius);
// Part of a ring; angles in radians, clockwise from the right.
Path RingSector(Vector2 centre, float outerRadius, float innerRadius, float from, float to);
// A crescent moon, open to the left. `width` is its thickest part.
Path Crescent(Vector2 centre, float radius, float width);
Path Star(Vector2 centre, int points, float outerRadius, float innerRadius, float angle = 0.0f);
