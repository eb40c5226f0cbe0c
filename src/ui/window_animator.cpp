#include "ui/window_animator.h"

#include "app/event_manager.h"
#include "ui/animated_element.h"

#include <algorithm>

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

int WindowAnimator::OnTimer(const GameEvent* event, void* animator)
{
    static_cast<WindowAnimator*>(animator)->Update(event->data);
    return 0;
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

void WindowAnimator::StartScalar(int id, float from, float to, float seconds)
{
    StartVector(id, {from, 0.0f}, {to, 0.0f}, seconds);
}

void WindowAnimator::StartVector(int id, const Vector2& from, const Vector2& to, float seconds)
{
    const auto entry = std::ranges::find(entries_, id, &Entry::id);
    if (entry == entries_.end())
        return;
    entry->from = from;
    entry->to = to;
    entry->duration = seconds;
    Apply(*entry, from);
}

void WindowAnimator::Apply(const Entry& entry, const Vector2& value)
{
    switch (entry.kind)
    {
    case ANIM_POSITION:
        return entry.element->SetPosition(value);
    case ANIM_SIZE:
        return entry.element->SetSize(value);
    case ANIM_ALPHA:
        return entry.element->SetAlpha(value.x);
    case ANIM_VALUE:
        return entry.element->SetValue(value.x);
    }
}

// True when it has arrived.
bool WindowAnimator::Advance(Entry& entry, float seconds)
{
    entry.elapsed += seconds;
    const bool ended = entry.elapsed >= entry.duration;
    const float share = ended ? 1.0f : entry.elapsed / entry.duration;
    const float way = entry.interpolation == INTERP_POW ? 1.0f - (1.0f - share) * (1.0f - share) : share;
    Apply(entry, ended ? entry.to : entry.from + (entry.to - entry.from) * way);
    return ended;
}

void WindowAnimator::Update(int milliseconds)
{
    // Elements ask each other through their owner, so nobody is let go before all have moved.
    for (Entry& entry : entries_)
        if (entry.element->IsGone())
            entry.over = true;
        else if (entry.element->IsAlive() && Advance(entry, static_cast<float>(milliseconds) * 0.001f))
        {
            entry.over = true;
            GetEventManager()->PostEvent(
                {.id = EVENT_ANIMATION_END, .arg = entry.kind, .object = entry.element});
        }
    for (size_t i = 0; i < entries_.size();)
    {
        if (!entries_[i].over)
        {
            ++i;
            continue;
        }
        AnimatedElement& element = *entries_[i].element;
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(i));
        if (std::ranges::find(entries_, &element, &Entry::element) == entries_.end())
            element.owner = nullptr;
    }
}
