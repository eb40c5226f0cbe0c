#pragma once

#include "core/byte_reader.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

// The texts of all languages as they are written by hand: the word `languages` or the number and
// the name of a phrase on a line of its own, then, indented, its text in each language. A name
// without a number counts on from the phrase above. Those below the word `scripts` have names for scripts
// only.
//
//   languages
//       English
//       Deutsch
//   436 TYPE_DONE
//       DONE
//       FERTIG
//
// Lines that begin with # say something to the reader; \n in a text is a line break.
struct LanguageSource
{
    using Texts = std::vector<std::u16string>; // one for each language
    struct Phrase
    {
        std::string name;
        Texts texts;
    };

    Texts names;
    std::map<int, Phrase> phrases;
};
LanguageSource ReadLanguageSource(std::string_view text, const std::string& file);

// languages.dat
Bytes WriteLanguageNames(const LanguageSource& source);
// language%i.dat, up to the last phrase; numbers without a text show "NO_TEXT".
Bytes WritePhrases(const LanguageSource& source, size_t language);
// A script that tells scripts the numbers: PHRASE_TYPE_DONE = 436
std::string WritePhraseNames(const LanguageSource& source);
