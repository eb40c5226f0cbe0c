#pragma once

#include "ui/window.h"

// A line at the top of the screen with the last text from `wm.SetStatusText`.
class StatusBar : public Window
{
public:
    static constexpr const char* kScriptClass = "StatusBar";

    StatusBar();

private:
    void DrawContents(WindowPainter& painter) override;
};
