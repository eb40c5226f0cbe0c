#include "ui/edit_text.h"

#include "app/palette.h"
#include "core/keyboard_controller.h"
#include "core/wide_text.h"
#include "platform/virtual_keys.h"
#include "ui/window_painter.h"

#include <algorithm>
#include <cmath>

namespace
{
// Texts for the screen are UTF-16 and end with two zero bytes; all others have one byte per character.
std::u16string ReadText(const std::string& text)
{
    if (!text.ends_with(std::string_view("\0\0", 2)))
        return WidenText(text);
    std::u16string wide;
    for (size_t i = 0; i + 3 < text.size(); i += 2)
        wide += static_cast<char16_t>(static_cast<uint8_t>(text[i]) | static_cast<uint8_t>(text[i + 1]) << 8);
    return wide;
}
} // namespace

std::span<const DescriptionKey> EditText::Keys()
{
    static const DescriptionKey keys[] = {
        Key<&Window::AttachResource>("Font"),
    };
    return keys;
}

std::span<const MethodTableEntry> EditText::Methods()
{
    static const MethodTableEntry methods[] = {
        Method<&EditText::ProcessKeyQueue>("ProcessKeyQueue"),
        Method<[](EditText& edit)
               {
                   edit.Clear();
                   edit.entered_.clear();
               }>("ResetTextBuffer"),
        Method<[](EditText& edit, int size)
               {
                   const size_t limit = static_cast<size_t>(std::max(size, 0));
                   if (limit != edit.limit_)
                       edit.entered_.clear();
                   edit.limit_ = limit;
               }>("SetTextBufferSize"),
        Method<[](const EditText& edit) { return static_cast<int>(edit.limit_); }>("GetTextBufferSize"),
        Method<[](EditText& edit, std::string text) { edit.SetText(ReadText(text)); }>("SetTextBuffer"),
        // Includes text that Return has not entered yet.
        Method<[](EditText& edit)
               {
                   if (!edit.text_.empty())
                       edit.entered_ = edit.text_;
                   return NarrowText(edit.entered_.substr(0, edit.limit_));
               }>("GetTextBuffer"),
        Method<[](const EditText& edit) { return edit.entered_; }>("GetTextBufferUnicode"),
    };
    return methods;
}

EditText::EditText() : Window(EDIT_TEXT)
{
    options.focusOnPress = true;
}

void EditText::OnFocus(bool gained)
{
    if (gained)
        typing_.emplace(true);
    else
        typing_.reset();
}

void EditText::ProcessKeyQueue()
{
    KeyEvent event;
    while (typing_ && GetInputManager()->TakeKeyEvent(event))
        if (event.character)
            OnCharacter(event.character);
        else
            OnTypingKey(event.key);
}

void EditText::OnCharacter(char16_t character)
{
    switch (character)
    {
    case platform::KEY_BACKSPACE:
    case platform::KEY_RETURN:
        return OnTypingKey(static_cast<uint8_t>(character));
    case platform::KEY_TAB:
        return;
    case platform::KEY_ESCAPE:
        entered_.clear();
        PostToScript("onEsc");
        return Clear();
    default:
        if (text_.size() >= limit_)
            return;
        EraseChosen();
        text_.insert(cursor_, 1, character);
        anchor_ = ++cursor_;
        ScrollToCursor();
    }
}

void EditText::OnTypingKey(uint8_t key)
{
    switch (key)
    {
    case platform::KEY_BACKSPACE:
        if (!EraseChosen() && cursor_ > 0)
            Erase(cursor_ - 1, cursor_);
        break;
    case platform::KEY_DELETE:
        if (!EraseChosen())
            Erase(cursor_, cursor_ + 1);
        break;
    case platform::KEY_RETURN:
        return Enter();
    case platform::KEY_END:
        MoveCursor(text_.size());
        break;
    case platform::KEY_HOME:
        MoveCursor(0);
        break;
    case platform::KEY_LEFT:
        MoveCursor(cursor_ - (cursor_ > 0));
        break;
    case platform::KEY_RIGHT:
        MoveCursor(cursor_ + (cursor_ < text_.size()));
        break;
    case platform::KEY_UP:
        return PostToScript("onUpPressed");
    case platform::KEY_DOWN:
        return PostToScript("onDownPressed");
    default:
        return;
    }
    ScrollToCursor();
}

void EditText::Enter()
{
    if (text_.empty())
        return;
    entered_ = text_;
    PostToScript("onTextEntered");
    Clear();
}

void EditText::MoveCursor(size_t to)
{
    cursor_ = to;
    if (!GetInputManager()->GetKeyboard().IsKeyDown(platform::KEY_SHIFT))
        anchor_ = cursor_;
}

void EditText::Erase(size_t from, size_t to)
{
    text_.erase(from, to - from);
    anchor_ = cursor_ = from;
}

bool EditText::EraseChosen()
{
    const bool isChosen = anchor_ != cursor_;
    if (isChosen)
        Erase(ChosenFrom(), ChosenTo());
    return isChosen;
}

void EditText::SetText(const std::u16string& text)
{
    entered_ = text_ = text;
    anchor_ = 0;
    cursor_ = text_.size();
    ScrollToCursor();
}

void EditText::Clear()
{
    text_.clear();
    anchor_ = cursor_ = first_ = last_ = 0;
    PostToScript("onHideScrollLeftArrow");
    PostToScript("onHideScrollRightArrow");
}

float EditText::WidthOf(size_t from, size_t to) const
{
    return font_ ? font_->MeasureText(std::u16string_view(text_).substr(from, to - from)).x * fontScale
                 : 0.0f;
}

size_t EditText::FindLastThatFits(size_t from) const
{
    size_t last = from;
    while (last < text_.size() && WidthOf(from, last + 1) <= size.x)
        ++last;
    return last;
}

// The text only scrolls when the cursor would leave the window.
void EditText::ScrollToCursor()
{
    first_ = std::min(first_, cursor_);
    last_ = FindLastThatFits(first_);
    while (last_ < cursor_)
        last_ = FindLastThatFits(++first_);
    PostToScript(first_ == 0 ? "onHideScrollLeftArrow" : "onShowScrollLeftArrow");
    PostToScript(last_ < text_.size() ? "onShowScrollRightArrow" : "onHideScrollRightArrow");
}

void EditText::DrawContents(WindowPainter& painter)
{
    if (!font_)
        return;
    constexpr int kChosen = 33; // of the palette
    constexpr float kCaretWidth = 1.5f, kBlinkSeconds = 1.0f;
    const ScreenRect all = painter.RectOf(*this);
    const float barTop = all.y + all.height / 2 - 5, barHeight = all.height / 2 + 3;
    painter.Fill({all.x, all.y + all.height - 2, all.width, 1}, colour);

    const size_t from = std::clamp(ChosenFrom(), first_, last_), to = std::clamp(ChosenTo(), first_, last_);
    if (from < to)
        painter.Fill({all.x + WidthOf(first_, from), barTop, WidthOf(from, to), barHeight},
                     GetPaletteColour(kChosen, GetAlpha()));
    painter.DrawText({.font = font_, .colour = colour, .scale = fontScale}, {all.x, all.y},
                     std::u16string_view(text_).substr(first_, last_ - first_));
    if (std::fmod(painter.seconds, kBlinkSeconds) < kBlinkSeconds / 2)
        painter.Fill({all.x + WidthOf(first_, cursor_), barTop, kCaretWidth, barHeight}, colour);
}
