#pragma once

#include "ui/window.h"

// A button of one colour. Its edge shows in the colours of the window's style that it is chosen.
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
