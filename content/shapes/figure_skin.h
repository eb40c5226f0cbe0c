#pragma once

#include "shapes/figure.h"
#include "writers/model_writer.h"

#include <array>

// The driver's clothes: tubes around the bones, built from level rings in a standing pose with arms down.
// Each part of the body has its own field of the texture, unwrapped: across from the middle of the back over
// the right side and the front, and down from top to bottom. Both arms share a field, as do both legs, with
// the outside at three quarters.
struct SkinField
{
    float left, top, width, height; // as fractions of the texture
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
    float shoulders = 1.0f, waist = 1.0f, hips = 1.0f; // scale factors for the width
    bool hasPonytail = false;
};

// A single surface, with each vertex's bones and weights in its colour.
ModelSource::Surface MakeSkin(const FigureLook& look, const Figure& figure);
