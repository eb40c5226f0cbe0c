#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// A window with choices, drawn without the game's renderer. A model says what is chosen and what can be;
// the window only shows it. All texts are UTF-8.
namespace platform
{
struct DialogControl
{
    enum class Kind
    {
        List,   // value: the chosen item, -1 for none
        Check,  // value: 0 or 1
        Slider, // value: the chosen item, which is shown beside it
    };

    Kind kind = Kind::List;
    int id = 0;
    std::string label;
    int value = 0;
    std::vector<std::string> items{};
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
    // Called again after every choice.
    virtual DialogPage GetPage() const = 0;
    virtual void Choose(int control, int value) = 0;
    // The image at the top was clicked.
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
    Failed, // the window could not be opened
    Accepted,
    Cancelled,
};

// Waits for the answer. The window follows the display's scale, and its contents the window's size.
DialogAnswer RunDialog(DialogModel& model, const DialogLook& look);

// Opens an address or a file in the player's browser. False if there is none.
bool OpenWebPage(const std::string& address);

// The player's language as two letters ("de"), or "" if unknown.
std::string GetUserLanguage();
} // namespace platform
