#pragma once

#include "ui/window.h"

#include <optional>

// A value out of a greatest one, and beside it what another value would win or lose.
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

    int minimum_ = 0; // of the values as texts
    int ticks_ = 1;
    int value_ = 0, value2_ = 0;
    bool isGradient_ = false;
    float lean_ = 0.0f;  // so much further right begins the upper edge
    float start_ = 0.0f; // units that are always filled
    uint32_t startColour_ = 0xFFFFFFFF, endColour_ = 0xFFFFFFFF, backColour_ = 0xFF000000;
    std::optional<uint32_t> lossColour_, gainColour_; // without one the second value is not shown
};
