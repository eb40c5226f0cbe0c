#pragma once

#include "core/maths.h"

#include <cstdint>

class WindowAnimator;

// A thing that a WindowAnimator moves, resizes and fades. It answers for what it has.
class AnimatedElement
{
public:
    virtual ~AnimatedElement() = default;

    virtual Vector2 GetPosition() const { return {}; }
    virtual void SetPosition(const Vector2&) {}
    virtual Vector2 GetSize() const { return {}; }
    virtual void SetSize(const Vector2&) {}
    virtual uint32_t GetColor() const { return 0; }
    virtual void SetColor(uint32_t) {}
    virtual float GetAlpha() const { return 0.0f; }
    virtual void SetAlpha(float) {}
    virtual float GetValue() const { return 0.0f; }
    virtual void SetValue(float) {}

    virtual bool IsAlive() const { return true; } // its animations wait until it is
    virtual bool IsGone() const { return false; } // they are dropped

    WindowAnimator* owner = nullptr; // while something animates it
};
