#pragma once

#include "core/exported.h"
#include "script/method.h"

#include <string>

// Texts in the current language, by number.
namespace Translator
{
// Reads the languages' names, if there are any; without them the game has no texts.
void ReadLanguageNames();
// In the language itself; "NO_TEXT" if it has no name.
const std::u16string& GetLanguageName(int language);

EXPORTED void Open(int language);
void Close();

// "NO_TEXT" if the language has no such phrase.
const std::u16string& Lookup(int phrase);

// Labels of the on-screen keyboard's special keys.
struct KeyboardLabels
{
    std::u16string done = u"DONE";
    std::u16string remove = u"DELETE";
    std::u16string accents = u"ACCENTS";
    std::u16string alphabet = u"ALPHABET";
    std::u16string space = u"SPACE";
};
const KeyboardLabels& GetKeyboardLabels();

// Gives scripts `GetPhrase` and functions for wide strings.
EXPORTED void ScriptInit(ScriptState& script);
} // namespace Translator

// What scripts may pass as a text: a phrase number or the text itself.
struct ScreenText
{
    std::u16string text;
    operator const std::u16string&() const { return text; }
};
template <> struct ScriptArgument<ScreenText>
{
    static ScreenText Read(lua_State* state, int slot)
    {
        // Not lua_isnumber, which would accept the string "5".
        if (lua_type(state, slot) == LUA_TNUMBER)
            return {Translator::Lookup(ScriptValueRef(state, slot).ToInt())};
        return {ToWideString(state, slot)};
    }
};
