#pragma once

#include "shapes/car_shape.h"

#include <algorithm>

// Where the parts of a car lie in the picture of its paint. Both sides and the top have fields
// of their own, so that no number is mirrored.
struct CarSkinMap
{
    static constexpr int kSize = 512;

    enum Field
    {
        LEFT,
        RIGHT,
        TOP,
    };

    explicit CarSkinMap(const CarShape& shape)
        : rear(shape.rear.z - 0.06f), length(shape.front.z + 0.06f - rear)
    {
        for (float z = rear; z < rear + length; z += 0.05f)
        {
            height = std::max(height, shape.top.At(z) + 0.02f);
            halfWidth = std::max(halfWidth, shape.width.At(z) + shape.flare + 0.02f);
        }
        scale = std::min(kSize / length, (kSize - kEdge - kSignHeight) / (2 * height + 2 * halfWidth));
    }

    // In pixels. `across` is the height on a side, and x on the top.
    Vector2 Place(Field field, float z, float across) const
    {
        if (field == TOP)
            return {(z - rear) * scale, (2 * height + halfWidth + across) * scale};
        const float along = field == RIGHT ? z - rear : rear + length - z;
        return {along * scale, ((field == RIGHT ? 2 : 1) * height - across) * scale};
    }
    // The sign on the back has finer pixels than the rest. Both from 0, its left and upper edge, to 1.
    static constexpr Vector2 SignPlace(float right, float down)
    {
        return {right * kSignWidth, kSize - kEdge - kSignHeight + down * kSignHeight};
    }
    static constexpr float kSignWidth = 192, kSignHeight = 48;

    // The dark edge below all fields, for the gaps between panels.
    static constexpr Vector2 Gap() { return {kSize / 2, kSize - 3}; }

    static constexpr float kEdge = 8;
    float rear, length, height = 0.0f, halfWidth = 0.0f;
    float scale; // pixels for each metre
};
