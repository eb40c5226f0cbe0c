#pragma once

#include "ui/window.h"

// A plain coloured button. When it is selected, its edge takes a colour from the window's style.
class ColorButton : public Window
{
public:
    static constexpr const char* kScriptClass = "ColorButton";

    ColorButton();

    void OnActivate() override { PostToScript("onAction"); }

private:
    void DrawContents(WindowPainter& painter) override;

    ResourceSlot font_{*this, {UiResource::FONT}};
};
