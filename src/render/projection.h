#pragma once

#include "core/maths.h"

// The near plane's rectangle, or the box of an orthographic view.
struct ProjectionRecord
{
    float left = -1, right = 1, bottom = -1, top = 1, nearPlane = 1, farPlane = 100;
    bool orthographic = false;
};

// For a view along z, with x to the right and y up. Depth goes from 0 to 1.
Matrix4 BuildProjectionMatrix(const ProjectionRecord& record);
