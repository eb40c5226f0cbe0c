#pragma once

#include "ui/window.h"

#include <optional>

// A value out of a maximum, next to what it would gain or lose with another value.
class ProgressBar : public Window
{
public:
    static constexpr const char* kScriptClass = "ProgressBar";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    ProgressBar() : Window(PROGRESS_BAR) {}

    void SetValue(int value); // both of them
    void SetValue2(int value);

private:
    void DrawContents(WindowPainter& painter) override;
    void DrawGradient(WindowPainter& painter) const;

    float ShareOf(int value) const;
    std::string TextOf(int value) const; // with one decimal

    int minimum_ = 0; // lower bound of the values as text
    int ticks_ = 1;
    int value_ = 0, value2_ = 0;
    bool isGradient_ = false;
    float lean_ = 0.0f;  // the top edge starts this far to the right
    float start_ = 0.0f; // units at the left that are always filled
    uint32_t startColour_ = 0xFFFFFFFF, endColour_ = 0xFFFFFFFF, backColour_ = 0xFF000000;
    std::optional<uint32_t> lossColour_, gainColour_; // without one, the second value is not drawn
};
