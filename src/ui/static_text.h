#pragma once

#include "ui/window.h"

// Words in the window's colour. They may show keys and change their colour: see app/button_text.h.
class StaticText : public Window
{
public:
    static constexpr const char* kScriptClass = "StaticText";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    StaticText() : Window(STATIC_TEXT) {}

    // Breaks the title into lines that the window's width has room for.
    void WordWrap();
    float GetTitleWidth() const; // units

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot font_{*this, {UiResource::FONT}};
    int alignment_ = 0; // around the window's left edge: 1 has its middle there, 2 its end
};
