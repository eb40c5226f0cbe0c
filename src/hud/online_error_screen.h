#pragma once

#include "hud/confirmation_screen.h"

// Explains why an online race is on hold, and lets the player wait or leave.
class OnlineErrorScreen : public InGameScreen
{
public:
    explicit OnlineErrorScreen(const MenuArrows& arrows);

    void Enter() override;
    // With `offerQuit` the player can choose between waiting and leaving.
    void SetMessage(const ScreenFonts& fonts, std::u16string_view text, bool offerQuit);
    // Answered; the screen disappears in the next frame.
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
