#pragma once

#include "core/maths.h"
#include "render/material.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

// A named sprite from a sheet, or several frames of which one is current. Unless stated otherwise, positions
// and sizes are for a screen of 640 x 480, whatever the real one has. The caller sets the material before
// drawing.
class SpriteSheet
{
public:
    struct Frame
    {
        float width, height;
        float u0, v0, u1, v1;
    };
    struct Range
    {
        float from = 0.0f, to = 1.0f;
    };
    using Colour = std::optional<uint32_t>; // ARGB; white if not set

    void Draw(float x, float y, float alpha = 1.0f, float scale = 1.0f, Colour colour = {}) const;
    // Draws a part of the frame, given as shares of its width and height.
    void DrawPart(Range u, Range v, float x, float y, float alpha, float scale) const;
    void DrawRotated(Colour colour, const Vector2& pivot, float x, float y, float angle, float alpha,
                     float scale) const;
    // Draws a sector around the pivot, for gauges. Angles are clockwise from the left.
    void DrawClipped(float x, float y, float startAngle, float sweep, const Vector2& pivot, float alpha,
                     float scale) const;

    // These take pixels.
    void DrawScaled(Colour colour, float x, float y, float width, float height) const;
    // Still scaled to the screen. No caller in the game.
    void DrawFaded(float x, float y, float alpha) const;

    const Frame& Current() const { return frames[frame < frames.size() ? frame : 0]; }

    Material* material = nullptr;
    std::vector<Frame> frames;
    uint8_t frame = 0;
};

// All loaded sprites and their materials, one for each texture and blend mode.
class SpriteSheetRegistry
{
public:
    struct Request
    {
        const char* name;
        SpriteSheet** picture;
    };

    SpriteSheetRegistry();

    // Reads <folder>/<sheet>.tga and .ked. A sprite missing from the sheet is reported once and draws
    // nothing.
    void Load(const std::string& folder, const std::string& sheet, std::span<const Request> requests,
              uint32_t blendMode = 1, int textureGroup = 0);

private:
    Material* FindMaterial(Texture* texture, uint32_t blendMode, const std::string& sheet);

    std::vector<std::unique_ptr<SpriteSheet>> pictures_;
    std::vector<std::unique_ptr<Material>> materials_;
    Material nullMaterial_;
    SpriteSheet nullPicture_;
};

void AcquireSpriteSheetRegistry();
void ReleaseSpriteSheetRegistry();
SpriteSheetRegistry* GetSpriteSheetRegistry();
