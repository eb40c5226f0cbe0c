#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// A window with choices, outside the game's own drawing. What is chosen, and what
// may be, is told by a model; the window only shows it. All texts are UTF-8.
namespace platform
{
struct DialogControl
{
    enum class Kind
    {
        List,   // value: the chosen item, -1 for none
        Check,  // value: 0 or 1
        Slider, // value: between min and max, shown as valueText
    };

    Kind kind = Kind::List;
    int id = 0;
    std::string label;
    int value = 0;
    std::vector<std::string> items{};
    int min = 0, max = 0;
    std::string valueText{};
    bool enabled = true;
};

struct DialogGroup
{
    std::string title;
    int column = 0; // 0 left, 1 right
    std::vector<DialogControl> controls;
};

struct DialogPage
{
    std::string caption;
    std::vector<DialogGroup> groups;
    std::string accept; // the button that Enter presses
    std::string cancel; // Escape
};

class DialogModel
{
public:
    virtual ~DialogModel() = default;
    // Asked again after every choice.
    virtual DialogPage GetPage() const = 0;
    virtual void Choose(int control, int value) = 0;
    // The picture at the top was clicked.
    virtual void ClickPicture() = 0;
};

struct DialogPicture
{
    int width = 0, height = 0;
    std::vector<uint32_t> argb; // top row first
};

struct DialogLook
{
    DialogPicture top;
    DialogPicture icon;
    std::vector<std::byte> textFont; // whole font files
    std::vector<std::byte> titleFont;
};

enum class DialogAnswer
{
    Failed, // there is nothing to show it on
    Accepted,
    Cancelled,
};

// Waits until the dialog is answered. It follows the display's scale, and the
// window's size when the player changes it.
DialogAnswer RunDialog(DialogModel& model, const DialogLook& look);

// Opens a page in the player's browser. False when there is none.
bool OpenWebPage(const std::string& address);

// The player's language as two letters ("de"), "" when unknown.
std::string GetUserLanguage();
} // namespace platform
