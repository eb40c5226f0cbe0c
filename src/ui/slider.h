#pragma once

#include "ui/window.h"

// A value that the left and right keys change.
class Slider : public Window
{
public:
    static constexpr const char* kScriptClass = "Slider";
    static std::span<const MethodTableEntry> Methods();

    Slider() : Window(SLIDER) {}

    bool OnKey(int key) override;
    void SetValue(int value); // always calls "onChange"

private:
    void DrawContents(WindowPainter& painter) override;

    int minimum_ = 0, maximum_ = 100, step_ = 10;
    int value_ = 0;
};
