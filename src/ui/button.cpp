#include "ui/button.h"

#include "render/screen.h"
#include "ui/script_colour.h"
#include "ui/window_manager.h"
#include "ui/window_painter.h"

std::span<const DescriptionKey> Button::Keys()
{
    static const DescriptionKey keys[] = {
        Key<&Window::AttachResource>("Font"),
    };
    return keys;
}

std::span<const MethodTableEntry> Button::Methods()
{
    static const MethodTableEntry methods[] = {
        Method<[](Button& button, ScriptColour colour) { button.activeColour_ = colour.argb.value_or(0); }>(
            "SetActiveColor"),
        Method<[](Button& button, ScriptColour colour) { button.inactiveColour_ = colour.argb.value_or(0); }>(
            "SetInactiveColor"),
        Method<[](const Button& button) { return ScriptColour{button.activeColour_}; }>("GetActiveColor"),
        Method<[](const Button& button) { return ScriptColour{button.inactiveColour_}; }>("GetInactiveColor"),
    };
    return methods;
}

Button::Button() : Window(BUTTON)
{
    options.centring = WindowOptions::CENTRE_X | WindowOptions::CENTRE_Y;
}

Window* Button::Clone(const ScriptValueRef& description)
{
    Button& copy = GetWindowManager()->Make<Button>(description);
    copy.font_.Set(font_);
    copy.active_.Set(active_);
    copy.inactive_.Set(inactive_);
    copy.size = size;
    return &copy;
}

void Button::DrawContents(WindowPainter& painter)
{
    uint32_t drawn = colour;
    if (options.drawBackgroundColour || (GetParent() && GetParent()->IsGroup()))
        drawn = WithAlpha(IsSelected() ? activeColour_ : inactiveColour_, GetAlpha());

    const bool isChosen = IsSelected() || HasFocus() || IsPointerOver();
    UiResource* const picture = isChosen && active_ ? active_ : inactive_;
    if (options.drawBackgroundColour)
    {
        painter.Fill(painter.RectOf(*this), drawn);
        painter.DrawFitted(*this, picture);
    }
    else
        painter.DrawStretched(*this, picture);
    painter.DrawTitle(*this, font_, drawn);
}
