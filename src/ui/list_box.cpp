#include "ui/list_box.h"

#include "ui/window_manager.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace
{
// "12 cars" reads as 12.
int ReadRow(const ScriptValueRef& value)
{
    return value.IsString() ? std::atoi(value.ToString()) : value.ToInt();
}
} // namespace

std::span<const MethodTableEntry> ListBox::Methods()
{
    static const MethodTableEntry methods[] = {
        ButtonGroup::Methods().front(), // SetSelectedChild
        Method<[](ListBox& list, ScriptValueRef count) { list.SetRowCount(ReadRow(count)); }>("SetNumRows"),
        Method<[](ListBox& list, ScriptValueRef row, std::optional<int> slot)
               { list.Select(ReadRow(row) - 1, slot.value_or(0) - 1); }>("SetSelectedRow"),
        Method<[](const ListBox& list) { return list.selectedRow_ + 1; }>("GetSelectedRow"),
        Method<[](const ListBox& list) { return std::to_string(list.selectedRow_ + 1); }>(
            "GetSelectedRowString"),
        Method<[](ListBox& list) { list.Move(1); }>("MoveNext"),
        Method<[](ListBox& list) { list.Move(-1); }>("MovePrev"),
        Method<&ListBox::ScrollNext>("ScrollNext"),
        Method<&ListBox::ScrollPrev>("ScrollPrev"),
        Method<&ListBox::Refresh>("Refresh"),
    };
    return methods;
}

int ListBox::CountShown() const
{
    return std::min(static_cast<int>(GetChildren().size()), rows_);
}

Window* ListBox::FindWindowOf(int row) const
{
    const int slot = row - TopRow();
    return slot >= 0 && slot < CountShown() ? GetChildren()[slot] : nullptr;
}

void ListBox::Select(int row, int slot)
{
    const auto& windows = GetChildren();
    const int count = static_cast<int>(windows.size()), shown = CountShown();
    // Past an end as well: that tells the script that the player wants to leave the list.
    const bool hasMoved = row != selectedRow_;
    if (shown == 0)
    {
        if (count > 0)
            SetSelectedChild(windows.front());
        selectedRow_ = -1;
        return UpdateArrows(false, false);
    }
    selectedRow_ = std::clamp(row, 0, rows_ - 1);
    // Leaves no empty slot at either end of the list.
    slot = std::min(std::clamp(slot, 0, shown - 1), selectedRow_);
    slot = std::max(slot, selectedRow_ - std::max(rows_ - count, 0));
    SetSelectedChild(windows[slot]);
    Refresh();
    UpdateArrows(TopRow() > 0, TopRow() + shown < rows_);
    if (hasMoved)
        PostToScript("onSelectedRowChanged", selectedRow_);
}

void ListBox::SetRowCount(int count)
{
    rows_ = std::max(count, 0);
    const int before = selectedRow_;
    selectedRow_ = std::min(selectedRow_, rows_ - 1);
    if (selectedRow_ < 0 && rows_ > 0)
        selectedRow_ = 0;

    const auto& windows = GetChildren();
    const int shown = CountShown();
    for (int i = 0; i < static_cast<int>(windows.size()); ++i)
        if (windows[i]->IsVisible() != (i < shown))
            GetWindowManager()->Post(
                {.type = i < shown ? UiEvent::Show : UiEvent::Hide, .target = windows[i]});

    const int selected = SelectedPosition();
    Select(selectedRow_, selected < shown ? selected : shown - 1);
    if (selectedRow_ != before)
        PostToScript("onSelectedRowChanged", selectedRow_);
}

void ListBox::Refresh()
{
    for (int row = TopRow(), slot = 0; slot < CountShown(); ++slot)
        PostToScript("onNeedData", row + slot);
}

void ListBox::UpdateArrows(bool isMoreAbove, bool isMoreBelow)
{
    const auto update = [this](bool& isShown, bool isMore, const char* show, const char* hide)
    {
        if (isMore == isShown || (isMore && !IsVisible()))
            return;
        isShown = isMore;
        PostToScript(isMore ? show : hide);
    };
    update(isUpArrowShown_, isMoreAbove, "onShowScrollUpArrow", "onHideScrollUpArrow");
    update(isDownArrowShown_, isMoreBelow, "onShowScrollDownArrow", "onHideScrollDownArrow");
}

void ListBox::HideArrows()
{
    isUpArrowShown_ = isDownArrowShown_ = true;
    UpdateArrows(false, false);
}

void ListBox::Show()
{
    if (IsVisible())
        return;
    ButtonGroup::Show();
    // Show also shows the first row window, even if the list is empty.
    for (size_t i = static_cast<size_t>(CountShown()); i < GetChildren().size(); ++i)
        GetChildren()[i]->Hide();
    Select(selectedRow_, SelectedPosition());
}

void ListBox::Hide()
{
    ButtonGroup::Hide();
    HideArrows();
}

void ListBox::CallScriptMethod(const char* name, int number)
{
    const std::string_view method = name;
    if (method == "onSelectedRowChanged")
        TellScript(name, number + 1);
    else if (method != "onNeedData")
        ButtonGroup::CallScriptMethod(name, number);
    else if (Window* window = FindWindowOf(number))
        TellScript(name, window, number + 1, number - TopRow() + 1, std::to_string(number + 1));
}
