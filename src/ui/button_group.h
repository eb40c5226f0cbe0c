#pragma once

#include "ui/window.h"

// A column of choices: one of its children is chosen, and the arrow keys go from one to the next. All
// else that the keys say is for its script.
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

    int SelectedPosition() const; // among the children; -1 without one
    virtual void Move(int step);  // 1 or -1
};
