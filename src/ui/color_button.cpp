#include "ui/color_button.h"

#include "render/screen.h"
#include "ui/window_manager.h"
#include "ui/window_painter.h"

ColorButton::ColorButton() : Window(BUTTON)
{
    options.centring = WindowOptions::CENTRE_X | WindowOptions::CENTRE_Y;
}

void ColorButton::DrawContents(WindowPainter& painter)
{
    constexpr float kEdge = 1.0f;
    const ScreenRect all = painter.RectOf(*this);
    if (IsSelected() || IsPointerOver())
    {
        const uint32_t edge = !style         ? 0xFFFFFFFF
                              : IsSelected() ? style->selectedColour
                                             : style->pointerColour;
        painter.Fill(all, WithAlpha(edge, GetAlpha()));
        painter.Fill({all.x + kEdge, all.y + kEdge, all.width - 2 * kEdge, all.height - 2 * kEdge}, colour);
    }
    else
        painter.Fill(all, colour);
    painter.DrawTitle(*this, font_);
}
