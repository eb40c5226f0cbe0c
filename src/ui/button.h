#pragma once

#include "ui/window.h"

// A text button that shows an image while it is selected.
class Button : public Window
{
public:
    static constexpr const char* kScriptClass = "Button";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    Button();

    void OnActivate() override { PostAction(); }
    // With the same images, font and size.
    Window* Clone(const ScriptValueRef& description) override;

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot font_{*this, {UiResource::FONT}};
    ResourceSlot active_{*this, {UiResource::BITMAP, UiResource::BITMAP_ACTIVE}};
    ResourceSlot inactive_{*this, {UiResource::BITMAP, UiResource::BITMAP_INACTIVE}};
    // For the text in a group, or for the background where one is drawn.
    uint32_t activeColour_ = 0xFFFFFFFF, inactiveColour_ = 0xFF808080;
};
