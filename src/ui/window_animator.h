#pragma once

#include "core/maths.h"

#include <vector>

class AnimatedElement;
struct GameEvent;

// Moves, resizes and fades elements in real time, also while the race stands still. Each animation
// that ends posts EVENT_ANIMATION_END with its element.
class WindowAnimator
{
public:
    enum Kind
    {
        ANIM_POSITION = 1,
        ANIM_SIZE,
        ANIM_ALPHA,
        ANIM_VALUE,
    };

    enum Interpolation
    {
        INTERP_LINEAR,
        INTERP_POW, // fast at first, slow at the end
    };

    WindowAnimator();
    ~WindowAnimator(); // its elements may have gone first
    WindowAnimator(const WindowAnimator&) = delete;
    WindowAnimator& operator=(const WindowAnimator&) = delete;

    // Gives the id with which the animation is started. It takes the place of one of the same kind
    // that the element has already.
    int Add(AnimatedElement& element, Kind kind, Interpolation interpolation);
    // Both set the first value at once; an id that is no more does nothing.
    void StartScalar(int id, float from, float to, float seconds);
    void StartVector(int id, const Vector2& from, const Vector2& to, float seconds);

    void Update(int milliseconds); // its own timer calls it

private:
    struct Entry
    {
        int id = 0;
        AnimatedElement* element = nullptr;
        Kind kind = ANIM_POSITION;
        Interpolation interpolation = INTERP_LINEAR;
        float elapsed = 0.0f, duration = 0.0f; // seconds
        Vector2 from, to;
        bool over = false;
    };

    static int OnTimer(const GameEvent* event, void* animator);
    static void Apply(const Entry& entry, const Vector2& value);
    static bool Advance(Entry& entry, float seconds);

    std::vector<Entry> entries_; // in the order in which they were added
    int lastId_ = 0;
    int timer_ = 0;
};
