#include "ui/window_animator.h"

#include "app/event_manager.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace
{
constexpr size_t kUsualCount = 256;
}

WindowAnimator::WindowAnimator() : timer_(GetEventManager()->AddTimer(OnTimer, 0, this, false, false))
{
    entries_.reserve(kUsualCount);
}

WindowAnimator::~WindowAnimator()
{
    GetEventManager()->RemoveTimer(timer_);
}

void WindowAnimator::OnTimer(const GameEvent* event, void* animator)
{
    static_cast<WindowAnimator*>(animator)->Update(event->data);
}

int WindowAnimator::Add(AnimatedElement& element, Kind kind, Interpolation interpolation)
{
    auto entry = std::ranges::find_if(entries_, [&](const Entry& known)
                                      { return known.element == &element && known.kind == kind; });
    if (entry == entries_.end())
        entry = entries_.emplace(entry);
    *entry = {};
    entry->id = ++lastId_;
    entry->element = &element;
    entry->kind = kind;
    entry->interpolation = interpolation;
    element.owner = this;
    return lastId_;
}

int WindowAnimator::Add(std::unique_ptr<AnimatedElement> element, Kind kind, Interpolation interpolation)
{
    const int id = Add(*element, kind, interpolation);
    Find(id)->owned = std::move(element);
    return id;
}

WindowAnimator::Entry* WindowAnimator::Find(int id)
{
    const auto found = std::ranges::find(entries_, id, &Entry::id);
    return found == entries_.end() || found->over ? nullptr : &*found;
}

void WindowAnimator::SetDelay(int id, float seconds)
{
    if (Entry* entry = Find(id))
        entry->delay = seconds;
}

void WindowAnimator::Stop(int id)
{
    if (Entry* entry = Find(id))
        entry->over = true;
}

void WindowAnimator::StartScalar(int id, float from, float to, float seconds)
{
    StartVector(id, {from, 0.0f}, {to, 0.0f}, seconds);
}

void WindowAnimator::StartVector(int id, const Vector2& from, const Vector2& to, float seconds)
{
    Entry* entry = Find(id);
    if (!entry)
        return;
    entry->from = from;
    entry->to = to;
    entry->duration = seconds;
    if (entry->kind != ANIM_VALUE)
        Apply(*entry->element, entry->kind, from);
}

void WindowAnimator::Apply(AnimatedElement& element, Kind kind, const Vector2& value)
{
    switch (kind)
    {
    case ANIM_POSITION:
        return element.SetPosition(value);
    case ANIM_SIZE:
        return element.SetSize(value);
    case ANIM_ALPHA:
        return element.SetAlpha(value.x);
    case ANIM_VALUE:
        return element.SetValue(value.x);
    }
}

// True while the delay lasts. The step that ends it is also the first of the animation.
bool WindowAnimator::StepDelay(Entry& entry, float seconds)
{
    if (entry.started)
        return false;
    entry.started = entry.elapsed >= entry.delay;
    entry.elapsed = entry.started ? 0.0f : entry.elapsed + seconds;
    return !entry.started;
}

// Returns the new value, and marks the animation as over once it arrives.
Vector2 WindowAnimator::Advance(Entry& entry, float seconds)
{
    entry.elapsed += seconds;
    const bool isLoop = entry.interpolation == INTERP_LOOP && entry.duration > 0.0f;
    if (isLoop)
        entry.elapsed = std::fmod(entry.elapsed, 2.0f * entry.duration); // there and back
    entry.over = !isLoop && entry.elapsed >= entry.duration;
    if (entry.over)
        return entry.to;
    const float share = entry.elapsed / entry.duration;
    const float way = isLoop ? (1.0f + std::sin(share * std::numbers::pi_v<float>)) / 2.0f
                      : entry.interpolation == INTERP_POW ? 1.0f - (1.0f - share) * (1.0f - share)
                                                          : share;
    return entry.from + (entry.to - entry.from) * way;
}

void WindowAnimator::Move(Entry& entry, float seconds)
{
    AnimatedElement& element = *entry.element;
    const Kind kind = entry.kind;
    const Vector2 value = Advance(entry, seconds);
    const bool ended = entry.over;
    // The value may go to a script that starts more animations, which moves the entries in memory.
    Apply(element, kind, value);
    if (ended)
        GetEventManager()->PostEvent({.id = EVENT_ANIMATION_END, .arg = kind, .object = &element});
}

void WindowAnimator::Update(int milliseconds)
{
    const float seconds = static_cast<float>(milliseconds) * 0.001f;
    // Elements look at each other's owner, so none is released until all have moved. Animations started in
    // this loop move with the next update.
    for (size_t i = 0, count = entries_.size(); i < count; ++i)
    {
        Entry& entry = entries_[i];
        entry.over |= entry.element->IsGone();
        if (!entry.over && !StepDelay(entry, seconds) && entry.element->IsAlive())
            Move(entry, seconds);
    }
    RemoveEnded();
}

void WindowAnimator::RemoveEnded()
{
    for (size_t i = 0; i < entries_.size();)
    {
        if (!entries_[i].over)
        {
            ++i;
            continue;
        }
        const Entry ended = std::move(entries_[i]);
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(i));
        if (std::ranges::find(entries_, ended.element, &Entry::element) == entries_.end())
            ended.element->owner = nullptr;
    }
}
