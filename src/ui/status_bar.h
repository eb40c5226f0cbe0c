#pragma once

#include "ui/window.h"

// One line on top of the screen: what `wm.SetStatusText` said last.
class StatusBar : public Window
{
public:
    static constexpr const char* kScriptClass = "StatusBar";

    StatusBar();

private:
    void DrawContents(WindowPainter& painter) override;
};
