#pragma once

#include "ui/animated_element.h"

#include <memory>
#include <vector>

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
        INTERP_POW,  // fast at first, slow at the end
        INTERP_LOOP, // from the middle up to the end, back to the start, and so on for ever
    };

    WindowAnimator();
    ~WindowAnimator(); // elements of others may have gone first
    WindowAnimator(const WindowAnimator&) = delete;
    WindowAnimator& operator=(const WindowAnimator&) = delete;

    // Gives the id with which the animation is started. It takes the place of one of the same kind
    // that the element has already.
    int Add(AnimatedElement& element, Kind kind, Interpolation interpolation);
    // The element goes with the animation.
    int Add(std::unique_ptr<AnimatedElement> element, Kind kind, Interpolation interpolation);
    // Waits at the first value.
    void SetDelay(int id, float seconds);
    // Both set the first value at once, but for ANIM_VALUE. An id that is no more does nothing.
    void StartScalar(int id, float from, float to, float seconds);
    void StartVector(int id, const Vector2& from, const Vector2& to, float seconds);

    bool IsActive(int id) { return Find(id) != nullptr; }
    // Leaves the element where it is.
    void Stop(int id);

    void Update(int milliseconds); // its own timer calls it

private:
    struct Entry
    {
        int id = 0;
        AnimatedElement* element = nullptr;
        std::unique_ptr<AnimatedElement> owned; // the same, or null
        Kind kind = ANIM_POSITION;
        Interpolation interpolation = INTERP_LINEAR;
        float delay = 0.0f, elapsed = 0.0f, duration = 0.0f; // seconds
        bool started = false;
        Vector2 from, to;
        bool over = false; // goes with the next update
    };

    static int OnTimer(const GameEvent* event, void* animator);
    Entry* Find(int id); // null when it has ended
    static void Apply(AnimatedElement& element, Kind kind, const Vector2& value);
    static bool IsWaiting(Entry& entry, float seconds);
    static Vector2 Advance(Entry& entry, float seconds);
    void Move(Entry& entry, float seconds);
    void RemoveEnded();

    std::vector<Entry> entries_; // in the order in which they were added
    int lastId_ = 0;
    int timer_ = 0;
};
