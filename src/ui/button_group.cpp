#include "ui/button_group.h"

#include "audio/sound_system.h"
#include "core/controller.h"
#include "ui/window_manager.h"

#include <algorithm>

std::span<const MethodTableEntry> ButtonGroup::Methods()
{
    static const MethodTableEntry methods[] = {
        Method<[](ButtonGroup& group, Window* child)
               {
                   if (child)
                       group.SetSelectedChild(child);
               }>("SetSelectedChild"),
    };
    return methods;
}

int ButtonGroup::SelectedPosition() const
{
    const auto& children = GetChildren();
    const auto selected = std::ranges::find(children, GetSelectedChild());
    return selected == children.end() ? -1 : static_cast<int>(selected - children.begin());
}

bool ButtonGroup::OnKey(int key)
{
    if (type == BUTTON_GROUP && GetWindowManager()->IsExclusive(*this))
        return true; // it only keeps the keys from other windows
    switch (key)
    {
    case CONTROLLER_BUTTON_START:
        OnActivate();
        break;
    case CONTROLLER_BUTTON_SELECT:
        PostToScript("onEscape");
        break;
    case CONTROLLER_BUTTON_UP:
        Move(-1);
        break;
    case CONTROLLER_BUTTON_DOWN:
        Move(1);
        break;
    case CONTROLLER_BUTTON_LEFT:
        PostToScript("onMoveLeft");
        break;
    case CONTROLLER_BUTTON_RIGHT:
        PostToScript("onMoveRight");
        break;
    default:
        break;
    }
    return true;
}

// Skips hidden ones, and wraps round from last to first.
void ButtonGroup::Move(int step)
{
    const auto& children = GetChildren();
    const int count = static_cast<int>(children.size()), start = std::max(SelectedPosition(), 0);
    if (count == 0)
        return;
    int place = start;
    do
        place = (place + step + count) % count;
    while (place != start && !children[place]->IsVisible());
    SetSelectedChild(children[place]);
    SoundSystem::PlayMenuSound(SoundSystem::MENUSFX_MOVE);
}

// Enter needs a selected choice, even in a group that was never hidden and shown.
void ButtonGroup::OnFocus(bool gained)
{
    const auto& children = GetChildren();
    if (!gained || GetSelectedChild())
        return;
    if (const auto first = std::ranges::find_if(children, &Window::IsVisible); first != children.end())
        SetSelectedChild(*first);
}

void ButtonGroup::Show()
{
    if (!IsVisible() && !GetChildren().empty())
        SetSelectedChild(GetChildren().front());
    Window::Show();
}
