#pragma once

#include "ui/window.h"

// A panel with an image or a colour, and a title.
class Frame : public Window
{
public:
    static constexpr const char* kScriptClass = "Frame";
    static std::span<const MethodTableEntry> Methods();

    Frame() : Window(FRAME) { options.centring = WindowOptions::CENTRE_X; }

    // Lays the children out in a row or column; each starts its size plus `gap` times two after the one
    // before.
    void AlignChildren(float x, float y, float gapX, float gapY);

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot background_{*this, {UiResource::BITMAP, UiResource::COLOR}};
    ResourceSlot font_{*this, {UiResource::FONT}};
};
