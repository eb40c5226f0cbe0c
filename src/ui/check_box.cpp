#include "ui/check_box.h"

#include "render/screen.h"
#include "ui/window_painter.h"

std::span<const MethodTableEntry> CheckBox::Methods()
{
    static const MethodTableEntry methods[] = {
        Method<[](CheckBox& box, int checked) { box.isChecked_ = checked != 0; }>("SetChecked"),
        Method<[](const CheckBox& box) { return static_cast<int>(box.isChecked_); }>("GetChecked"),
    };
    return methods;
}

void CheckBox::OnActivate()
{
    isChecked_ = !isChecked_;
    PostAction();
}

void CheckBox::DrawContents(WindowPainter& painter)
{
    constexpr float kMargin = 10.0f;
    painter.DrawStretched(*this, background_);
    ScreenRect rest = painter.RectOf(*this);
    if (UiResource* const image = isChecked_ ? checked_ : unchecked_)
    {
        const float width = image->GetSize().x;
        painter.DrawPicture(image, {rest.x + kMargin, rest.y, width, rest.height},
                            WithAlpha(image->colour, GetAlpha()));
        rest.x += kMargin + width;
    }
    if (font_)
        painter.DrawText({.font = font_, .colour = WithAlpha(font_->colour, GetAlpha())}, {rest.x, rest.y},
                         title);
}
