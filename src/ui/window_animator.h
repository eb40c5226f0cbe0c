#pragma once

#include "ui/animated_element.h"

#include <memory>
#include <vector>

struct GameEvent;

// Moves, resizes and fades elements in real time, even while the race is paused. Each animation posts
// EVENT_ANIMATION_END with its element when it ends.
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
        INTERP_POW,  // fast at first, then slower
        INTERP_LOOP, // from halfway to the end, back to the start, and so on forever
    };

    WindowAnimator();
    ~WindowAnimator(); // the owners of elements may have destroyed them already
    WindowAnimator(const WindowAnimator&) = delete;
    WindowAnimator& operator=(const WindowAnimator&) = delete;

    // Returns the id to start the animation with. It replaces one of the same kind that the element already
    // has.
    int Add(AnimatedElement& element, Kind kind, Interpolation interpolation);
    // The element is destroyed with the animation.
    int Add(std::unique_ptr<AnimatedElement> element, Kind kind, Interpolation interpolation);
    // Meanwhile the element has its first value.
    void SetDelay(int id, float seconds);
    // Both apply the first value at once, except for ANIM_VALUE. Unknown ids are ignored.
    void StartScalar(int id, float from, float to, float seconds);
    void StartVector(int id, const Vector2& from, const Vector2& to, float seconds);

    bool IsActive(int id) { return Find(id) != nullptr; }
    // Leaves the element as it is.
    void Stop(int id);

    void Update(int milliseconds); // called by its own timer

private:
    struct Entry
    {
        int id = 0;
        AnimatedElement* element = nullptr;
        std::unique_ptr<AnimatedElement> owned; // the same element, or null
        Kind kind = ANIM_POSITION;
        Interpolation interpolation = INTERP_LINEAR;
        float delay = 0.0f, elapsed = 0.0f, duration = 0.0f; // s
        bool started = false;
        Vector2 from, to;
        bool over = false; // removed at the end of the update
    };

    static void OnTimer(const GameEvent* event, void* animator);
    Entry* Find(int id); // null once it has ended
    static void Apply(AnimatedElement& element, Kind kind, const Vector2& value);
    static bool StepDelay(Entry& entry, float seconds);
    static Vector2 Advance(Entry& entry, float seconds);
    void Move(Entry& entry, float seconds);
    void RemoveEnded();

    std::vector<Entry> entries_; // oldest first
    int lastId_ = 0;
    int timer_ = 0;
};
