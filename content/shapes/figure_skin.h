#pragma once

#include "shapes/figure.h"
#include "writers/model_writer.h"

#include <array>

// The driver's clothes: tubes around his bones, made of level rings while he stands with his arms
// down. Each part of him has a field of his picture, unrolled: across from the middle of his
// back over his right side and his front, down from top to bottom. Both arms and both legs share
// theirs, with the outside at three quarters.
struct SkinField
{
    float left, top, width, height; // as shares of the picture
};

namespace skin_fields
{
inline constexpr SkinField kTrunk{0.0f, 0.0f, 0.5f, 0.5f};
inline constexpr SkinField kHelmet{0.5f, 0.0f, 0.5f, 0.25f};
inline constexpr SkinField kFace{0.5f, 0.25f, 0.5f, 0.25f};
inline constexpr SkinField kArm{0.0f, 0.5f, 0.25f, 0.5f};
inline constexpr SkinField kLeg{0.25f, 0.5f, 0.375f, 0.5f};
inline constexpr SkinField kHair{0.625f, 0.5f, 0.375f, 0.5f};
} // namespace skin_fields

struct FigureLook
{
    float height = 1.8f;
    float shoulders = 1.0f, waist = 1.0f, hips = 1.0f; // widths
    bool hasPonytail = false;
};

// One surface with the bones and weights of each vertex in its colour.
ModelSource::Surface MakeSkin(const FigureLook& look, const Figure& figure);
