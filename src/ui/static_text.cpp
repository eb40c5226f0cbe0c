#include "ui/static_text.h"

#include "app/button_text.h"
#include "ui/window_painter.h"

std::span<const DescriptionKey> StaticText::Keys()
{
    static const DescriptionKey keys[] = {
        Key<&Window::AttachResource>("Font"),
        Key<&StaticText::alignment_>("Align"),
    };
    return keys;
}

std::span<const MethodTableEntry> StaticText::Methods()
{
    static const MethodTableEntry methods[] = {
        Method<&StaticText::WordWrap>("WordWrap"),
        Method<&StaticText::GetTitleWidth>("GetTitleWidth"),
    };
    return methods;
}

void StaticText::WordWrap()
{
    if (!font_)
        return;
    constexpr float kBorders = 20.0f;
    const FontDrawState state(*font_->font, fontScale, fontScale, 0, TEXT_LEFT);
    title =
        WrapButtonText(*font_->font, title, size.x - (options.showBorders ? kBorders : 0.0f), textLineAdjust);
}

float StaticText::GetTitleWidth() const
{
    return font_ ? font_->font->MeasureText(title).width : 0.0f;
}

void StaticText::DrawContents(WindowPainter& painter)
{
    painter.DrawButtonText({.font = font_,
                            .colour = colour,
                            .scale = fontScale,
                            .alignment = static_cast<uint32_t>(alignment_),
                            .lineStep = textLineAdjust},
                           GetAbsolutePosition(), title);
}
