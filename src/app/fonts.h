#pragma once

#include "core/exported.h"
#include "render/bitmap_font.h"
#include "script/script_binding.h"

#include <memory>
#include <string>
#include <vector>

class ScriptState;
struct lua_State;

// The game's fonts by name, as listed in data/global/Fonts/fonts.ked. Names with the same texture share a
// font.
class Fonts
{
public:
    static constexpr const char* kFile = "data/global/Fonts/fonts.ked";

    BitmapFont* FindFont(const std::string& name) const; // null if there is no such font

    // Gives scripts AddFont, GetFont and SetGlobalFontScale, then runs the file, which defines their table of
    // fonts. Loads the fonts that are not loaded yet.
    void AddAllFonts(ScriptState& scripts, const std::string& file = kFile);

    EXPORTED static int lua_SetGlobalFontScale(lua_State* state);

    void AddFont(const std::string& name, const std::string& texture, const std::string& data,
                 float topPadding);

private:
    struct Entry
    {
        std::string name;
        std::string texture;
        std::shared_ptr<BitmapFont> font;
    };

    std::vector<Entry> entries_;
    ScriptBinding scripts_{[this](ScriptState& scripts) { AddAllFonts(scripts); }};
};

void AcquireFonts();
void ReleaseFonts();
Fonts* GetFonts();
