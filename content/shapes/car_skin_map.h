#pragma once

#include "shapes/car_shape.h"

#include <algorithm>

// The layout of a car's paint texture. Both sides and the top have fields of their own, so that numbers are
// never mirrored.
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

    // In pixels. `across` is y on a side, and x on the top.
    Vector2 Place(Field field, float z, float across) const
    {
        if (field == TOP)
            return {(z - rear) * scale, (2 * height + halfWidth + across) * scale};
        const float along = field == RIGHT ? z - rear : rear + length - z;
        return {along * scale, ((field == RIGHT ? 2 : 1) * height - across) * scale};
    }
    // The plate on the back has a higher resolution than the rest. Both run from 0, at the left and upper
    // edge, to 1.
    static constexpr Vector2 SignPlace(float right, float down)
    {
        return {right * kSignWidth, kSize - kEdge - kSignHeight + down * kSignHeight};
    }
    static constexpr float kSignWidth = 192, kSignHeight = 48;

    // The dark strip below all fields, for the gaps between panels.
    static constexpr Vector2 Gap() { return {kSize / 2, kSize - 3}; }

    static constexpr float kEdge = 8;
    float rear, length, height = 0.0f, halfWidth = 0.0f;
    float scale; // pixels per metre
};
