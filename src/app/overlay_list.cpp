#include "app/overlay_list.h"

#include <algorithm>

OverlayList::Entry* OverlayList::Find(int id)
{
    const auto found = std::ranges::find(entries_, id, &Entry::id);
    return found == entries_.end() ? nullptr : &*found;
}

void OverlayList::Sort()
{
    std::ranges::stable_sort(entries_, {}, &Entry::priority);
}

int OverlayList::Add(DrawCallback draw, void* object, int priority, std::string name, int id)
{
    Entry* known = id != 0 ? Find(id) : nullptr;
    if (!known)
    {
        known = &entries_.emplace_back();
        known->id = ++lastId_;
    }
    *known = {draw, object, priority, std::move(name), known->id};
    const int added = known->id;
    Sort();
    return added;
}

void OverlayList::Remove(DrawCallback draw)
{
    const auto found = std::ranges::find(entries_, draw, &Entry::draw);
    if (found != entries_.end())
        entries_.erase(found);
}

void OverlayList::RemoveById(int& id)
{
    std::erase_if(entries_, [id](const Entry& entry) { return entry.id == id; });
    id = 0;
}

void OverlayList::Draw(uint32_t realStepMs)
{
    std::vector<int> ids;
    for (const Entry& entry : entries_)
        ids.push_back(entry.id);
    for (const int id : ids)
        if (const Entry* entry = Find(id))
            entry->draw(realStepMs, entry->object);
}
