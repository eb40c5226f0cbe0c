#pragma once

#include "ui/keyboard_layout.h"
#include "ui/text_input.h"
#include "ui/window.h"

#include <optional>
#include <string>

// An on-screen keyboard for gamepads, which also takes typed keys. It starts with the manager's text, and
// stores the new one there before it calls "onAction"; "onBack" leaves the text as it was. Its script calls
// `ProcessKeyQueue` every frame.
class VirtualKeyboard : public Window
{
public:
    static constexpr const char* kScriptClass = "VirtualKeyboard";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    VirtualKeyboard() : Window(VIRTUAL_KEYBOARD) {}

    bool OnKey(int) override { return true; } // ProcessKeyQueue reads them
    void OnRegistered() override;
    void OnRemoved() override { typing_.reset(); }

    void ProcessKeyQueue();

private:
    void DrawContents(WindowPainter& painter) override;
    void DrawTextLine(WindowPainter& painter) const;
    void DrawKeys(WindowPainter& painter);
    void DrawKey(WindowPainter& painter, char16_t key, const Vector2& place, bool isChosen);

    void TakePadKeys();
    void OnTypingKey(const KeyEvent& event);
    void MoveTo(const KeyboardLayout::Place& place);
    void PressKey();
    void Type(char16_t character);
    void Delete();
    void Finish();
    void ShowPage(KeyboardLayout::Page page) { layout_ = KeyboardLayout(page, mode_); }
    std::u16string LabelOf(char16_t key) const;

    ResourceSlot font_{*this, {UiResource::FONT}}, titleFont_{*this};
    // Backgrounds, and their left ends.
    ResourceSlot title_{*this}, titleEnd_{*this}, input_{*this}, inputEnd_{*this}, row_{*this},
        rowEnd_{*this};
    ResourceSlot smallKey_{*this}, bigKey_{*this};

    KeyboardLayout::Mode mode_ = KeyboardLayout::MODE_NORMAL;
    KeyboardLayout layout_{KeyboardLayout::LETTERS, KeyboardLayout::MODE_NORMAL};
    KeyboardLayout::Place chosen_;
    std::optional<TextInput> typing_;
    double openedAt_ = 0.0; // the key that opened it must not type
    std::u16string text_;
    size_t limit_ = 51;
    bool isTextChosen_ = true; // the next key replaces it all
    bool isLowerCase_ = false;
};
