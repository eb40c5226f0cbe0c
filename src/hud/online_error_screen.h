#pragma once

#include "hud/confirmation_screen.h"

// Tells why an online race stands still, and lets the player wait or leave.
class OnlineErrorScreen : public InGameScreen
{
public:
    explicit OnlineErrorScreen(const MenuArrows& arrows);

    void Enter() override;
    // With the choice to leave the player can also go on waiting.
    void SetMessage(const ScreenFonts& fonts, std::u16string_view text, bool offerQuit);
    // Answered: the screen goes away with the next picture.
    bool IsClosed() const { return closed_; }

private:
    void HandleKeys() override;
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;
    void Close(bool leaves);

    Question box_;
    std::u16string question_;
    std::u16string message_;
    bool offerQuit_ = false;
    bool asks_ = false; // whether to leave
    bool closed_ = false;
};
