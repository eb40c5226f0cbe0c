#pragma once

#include "ui/menu_canvas.h"

// The arrows beside an answer.
struct MenuArrows
{
    SpriteSheet *left = nullptr, *right = nullptr;
};

// A question over the darkened picture, with the answers yes and no. It can be seen while it has
// the keys, and fades when it gets or loses them.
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
        float linesAbove = 4.0f; // where the question begins, in lines above the screen's middle
        float answerY = 242.0f;
    };

    void Reset() { *this = Question(arrows_); }
    void ShowAtOnce(); // without a fade
    Answer HandleKeys();
    // `glowMs` lets the chosen answer glow.
    void Draw(MenuCanvas& canvas, const Look& look, bool locked, int elapsedMs, int glowMs);

private:
    float Fade(bool locked, int elapsedMs);

    MenuArrows arrows_;
    int selected_ = 1; // 0 is yes
    int fadeMs_ = 0;
    bool wasLocked_ = false, fading_ = false, fadingOut_ = false;
};
