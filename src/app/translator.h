#pragma once

#include "core/exported.h"
#include "script/method.h"

#include <string>

// The texts of the current language, by number.
namespace Translator
{
// Reads the names of the languages, if there are any; without them the game has no texts.
void ReadLanguageNames();
// In the languages' own words; "NO_TEXT" for a language without a name.
const std::u16string& GetLanguageName(int language);

EXPORTED void Open(int language);
void Close();

// "NO_TEXT" when the language has no such phrase.
const std::u16string& Lookup(int phrase);

// The labels of the on-screen keyboard's special keys.
struct KeyboardLabels
{
    std::u16string done = u"DONE";
    std::u16string remove = u"DELETE";
    std::u16string accents = u"ACCENTS";
    std::u16string alphabet = u"ALPHABET";
    std::u16string space = u"SPACE";
};
const KeyboardLabels& GetKeyboardLabels();

// Gives the scripts `GetPhrase` and the functions for wide strings.
EXPORTED void ScriptInit(ScriptState& script);
} // namespace Translator

// What scripts may write for a text on the screen: a phrase's number, or the text itself.
struct ScreenText
{
    std::u16string text;
    operator const std::u16string&() const { return text; }
};
template <> struct ScriptArgument<ScreenText>
{
    static ScreenText Read(lua_State* state, int slot)
    {
        // Not the interpreter's idea of a number: the wide string of "5" would be one.
        if (lua_type(state, slot) == LUA_TNUMBER)
            return {Translator::Lookup(ScriptValueRef(state, slot).ToInt())};
        return {ToWideString(state, slot)};
    }
};
