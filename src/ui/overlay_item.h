#pragma once

#include "render/screen.h"
#include "ui/animated_element.h"

// A part of a menu over a race, whose position, size and colour can be animated.
class OverlayItem : public AnimatedElement
{
public:
    Vector2 GetPosition() const override { return position; }
    void SetPosition(const Vector2& place) override { position = place; }
    Vector2 GetSize() const override { return size; }
    void SetSize(const Vector2& wanted) override { size = wanted; }
    uint32_t GetColor() const override { return colour; }
    void SetColor(uint32_t wanted) override { colour = wanted; }
    float GetAlpha() const override { return static_cast<float>(colour >> 24) / 255.0f; }
    void SetAlpha(float alpha) override { colour = WithAlpha(colour | 0xFF000000, alpha); }

    // An item's animations wait until its parent's are over.
    bool IsAlive() const override { return !parent || parent->IsIdle(); }
    bool IsIdle() const { return IsAlive() && !owner; }

    Vector2 position, size;
    uint32_t colour = 0x00FFFFFF; // ARGB
    const OverlayItem* parent = nullptr;
};
