#pragma once

#include "core/maths.h"

#include <cstdint>

class WindowAnimator;

// Something a WindowAnimator can move, resize or fade. Elements override what they support.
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

    virtual bool IsAlive() const { return true; } // animations wait until it is
    virtual bool IsGone() const { return false; } // then its animations are dropped

    WindowAnimator* owner = nullptr; // while something animates it
};
