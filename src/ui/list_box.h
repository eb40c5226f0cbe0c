#pragma once

#include "ui/button_group.h"

// A long list shown through a few row windows, which are its children. The script sets the number of rows,
// and fills in a row's texts when "onNeedData" asks for them:
//
//   function list:onNeedData (window, row, slot, rowAsText) window:SetTitle (names[row]) end
//
// Rows count from 0 here and from 1 in scripts; a slot is the position of a row window among the others.
class ListBox : public ButtonGroup
{
public:
    static constexpr const char* kScriptClass = "ListBox";
    static std::span<const MethodTableEntry> Methods();

    ListBox() : ButtonGroup(LIST_BOX) {}

    void Show() override;
    void Hide() override;
    void OnRegistered() override { HideArrows(); }
    void CallScriptMethod(const char* name, int number) override;

    void SetRowCount(int count);
    // Shows the row in that slot, or as close to it as the ends of the list allow.
    void Select(int row, int slot);
    int GetSelectedRow() const { return selectedRow_; } // -1 for none
    // One page on or back.
    void ScrollNext() { Select(TopRow() + CountShown(), 0); }
    void ScrollPrev() { Select(TopRow() - 1, CountShown() - 1); }
    void Refresh(); // asks the script for every visible row

private:
    void Move(int step) override { Select(selectedRow_ + step, SelectedPosition() + step); }

    int CountShown() const;
    int TopRow() const { return selectedRow_ - SelectedPosition(); }
    Window* FindWindowOf(int row) const;
    void UpdateArrows(bool isMoreAbove, bool isMoreBelow);
    void HideArrows();

    int rows_ = 0;
    int selectedRow_ = -1;
    bool isUpArrowShown_ = false, isDownArrowShown_ = false; // as last reported to the script
};
