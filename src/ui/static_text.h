#pragma once

#include "ui/window.h"

// Text in the window's colour. It may contain key symbols and colour changes: see app/button_text.h.
class StaticText : public Window
{
public:
    static constexpr const char* kScriptClass = "StaticText";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    StaticText() : Window(STATIC_TEXT) {}

    // Breaks the title into lines that fit the window's width.
    void WordWrap();
    float GetTitleWidth() const; // units

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot font_{*this, {UiResource::FONT}};
    int alignment_ = 0; // relative to the window's left edge: 1 is centred on it, 2 ends there
};
