#pragma once

#include "ui/text_input.h"
#include "ui/window.h"

#include <optional>
#include <string>

// A single-line text field. Its script calls `ProcessKeyQueue` every frame and gets "onTextEntered", "onEsc",
// "onUpPressed" and "onDownPressed", and events that show and hide the scroll arrows on either side.
class EditText : public Window
{
public:
    static constexpr const char* kScriptClass = "EditText";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    EditText();

    void OnFocus(bool gained) override;

    void ProcessKeyQueue();
    void SetText(const std::u16string& text); // and selects it all
    void Clear();

private:
    void DrawContents(WindowPainter& painter) override;

    void OnCharacter(char16_t character);
    void OnTypingKey(uint8_t key);
    void Enter();
    void MoveCursor(size_t to);
    void Erase(size_t from, size_t to);
    bool EraseChosen(); // false when nothing was selected

    size_t ChosenFrom() const { return std::min(anchor_, cursor_); }
    size_t ChosenTo() const { return std::max(anchor_, cursor_); }
    float WidthOf(size_t from, size_t to) const; // units
    size_t FindLastThatFits(size_t from) const;
    void ScrollToCursor();

    ResourceSlot font_{*this, {UiResource::FONT}};
    std::optional<TextInput> typing_; // while it has the focus
    std::u16string text_, entered_;
    size_t cursor_ = 0, anchor_ = 0; // the selection lies between them
    size_t first_ = 0, last_ = 0;    // the visible part
    size_t limit_ = 20;
};
