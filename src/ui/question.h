#pragma once

#include "ui/menu_canvas.h"

// The arrows on either side of an answer.
struct MenuArrows
{
    SpriteSheet *left = nullptr, *right = nullptr;
};

// A yes-or-no question over the darkened race. It is visible while it has the keys, and fades in and out as
// it gains and loses them.
class Question
{
public:
    explicit Question(const MenuArrows& arrows) : arrows_(arrows) {}

    enum Answer
    {
        NO_ANSWER,
        YES,
        NO,
    };

    struct Look
    {
        std::u16string_view question;
        float linesAbove = 4.0f; // the question starts this many lines above the middle of the screen
        float answerY = 242.0f;
    };

    void Reset() { *this = Question(arrows_); }
    void ShowAtOnce(); // without fading in
    Answer HandleKeys();
    // `glowMs` drives the glow of the selected answer.
    void Draw(MenuCanvas& canvas, const Look& look, bool locked, int elapsedMs, int glowMs);

private:
    float Fade(bool locked, int elapsedMs);

    MenuArrows arrows_;
    int selected_ = 1; // 0 is yes
    int fadeMs_ = 0;
    bool wasLocked_ = false, fading_ = false, fadingOut_ = false;
};
