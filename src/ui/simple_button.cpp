#include "ui/simple_button.h"

#include "core/controller.h"
#include "render/screen.h"
#include "ui/window_painter.h"

SimpleButton::SimpleButton() : Window(SIMPLE_BUTTON)
{
    options.useVertexColours = options.ignoreGlobalAlpha = true;
    options.centring = WindowOptions::CENTRE_Y;
}

bool SimpleButton::OnKey(int key)
{
    if (!onKey)
        return false;
    switch (key)
    {
    case CONTROLLER_BUTTON_START:
        OnActivate();
        return true;
    case CONTROLLER_BUTTON_X:
    case CONTROLLER_BUTTON_Y:
    case CONTROLLER_BUTTON_SELECT:
    case CONTROLLER_BUTTON_UP:
    case CONTROLLER_BUTTON_DOWN:
    case CONTROLLER_BUTTON_LEFT:
    case CONTROLLER_BUTTON_RIGHT:
        onKey(key);
        return true;
    default:
        return false;
    }
}

void SimpleButton::OnActivate()
{
    if (onAction)
        onAction(id);
}

void SimpleButton::ClearResources()
{
    for (ResourceSlot* slot : {&font_, &background_, &active_, &inactive_})
        slot->Set(nullptr);
}

void SimpleButton::DrawContents(WindowPainter& painter)
{
    const uint32_t faded = WithAlpha(colour, opacity_);
    const bool isActive = IsSelected() && active_;
    if (!active_ && !inactive_)
        DrawBackground(painter, faded);
    painter.DrawStretched(*this, inactive_, isActive ? WithAlpha(0xFFFFFFFF, opacity_) : faded);
    if (isActive)
        painter.DrawStretched(*this, active_, faded);
    painter.DrawTitle(*this, font_, faded);
}

// Behind a text, the ends of the image keep their width.
void SimpleButton::DrawBackground(WindowPainter& painter, uint32_t faded)
{
    constexpr float kEnd = 16.0f;
    const ScreenRect all = painter.RectOf(*this);
    if (!font_)
        return painter.DrawPicture(background_, all, faded);
    painter.DrawPicture(background_, {all.x, all.y, kEnd, all.height}, faded, {0.0f, 0.0f, 0.25f, 1.0f});
    painter.DrawPicture(background_, {all.x + kEnd, all.y, all.width - 2 * kEnd, all.height}, faded,
                        {0.25f, 0.0f, 0.5f, 1.0f});
    painter.DrawPicture(background_, {all.x + all.width - kEnd, all.y, kEnd, all.height}, faded,
                        {0.75f, 0.0f, 0.25f, 1.0f});
}
