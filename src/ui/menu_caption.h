#pragma once

#include "ui/window.h"

// What an ItemMenu writes: its own name above, and between two arrows below its row what is chosen there.
class MenuCaption : public Window
{
public:
    MenuCaption();

    std::u16string choice;

private:
    void DrawContents(WindowPainter& painter) override;
};
