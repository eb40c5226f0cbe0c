#pragma once

#include "ui/simple_button.h"

// A choice in the row of an ItemMenu. What it shows stands in the menu's script, as a list:
//
//   { text or picture, action, picture, picture while chosen, arrival or anything to disable it, departure }
//
// The text only gives the button its width, and is written below the row. To have it in the button too,
// the fourth is a font. An option has one such list for each of its values; those write their text in the
// button, and the third is a picture that glows behind it.
class ItemButton : public SimpleButton
{
public:
    static constexpr float kTextHeight = 32.0f;

    // Takes its look and size from an item or value as above.
    void ReadEntry(const ScriptValueRef& entry, bool isOptionValue);
    // Other pictures. The button is as large as the first.
    void SetPictures(UiResource* first, UiResource* second);

    bool isDisabled = false;

private:
    void DrawContents(WindowPainter& painter) override;
    void DrawOptionMarks(WindowPainter& painter) const;

    ResourceSlot glow_{*this};
    bool isOption_ = false;
};
