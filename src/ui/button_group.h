#pragma once

#include "ui/window.h"

// A column of choices: one child is selected, and the arrow keys move between them. All other keys go to the
// script.
class ButtonGroup : public Window
{
public:
    static constexpr const char* kScriptClass = "ButtonGroup";
    static std::span<const MethodTableEntry> Methods();

    ButtonGroup() : ButtonGroup(BUTTON_GROUP) {}

    bool IsGroup() const override { return true; }
    bool OnKey(int key) override;
    void OnActivate() override { PostAction(); }
    void OnChildAction(Window&) override { PostToScript("onChildAction"); }
    void OnFocus(bool gained) override;
    void Show() override;

protected:
    explicit ButtonGroup(Type type) : Window(type) {}

    int SelectedPosition() const; // among the children; -1 for none
    virtual void Move(int step);  // 1 or -1
};
