#pragma once

#include "ui/window.h"

// An image for on or off, with text beside it.
class CheckBox : public Window
{
public:
    static constexpr const char* kScriptClass = "CheckBox";
    static std::span<const MethodTableEntry> Methods();

    CheckBox() : Window(CHECK_BOX) {}

    void OnActivate() override;

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot background_{*this, {UiResource::BITMAP}};
    ResourceSlot checked_{*this, {UiResource::BITMAP_ACTIVE}};
    ResourceSlot unchecked_{*this, {UiResource::BITMAP_INACTIVE}};
    ResourceSlot font_{*this, {UiResource::FONT}};
    bool isChecked_ = false;
};
