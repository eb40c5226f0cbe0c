#pragma once

#include "ui/window.h"

// The texts of an ItemMenu: its title at the top, and the selected item between two arrows below the row.
class MenuCaption : public Window
{
public:
    MenuCaption();

    std::u16string choice;

private:
    void DrawContents(WindowPainter& painter) override;
};
