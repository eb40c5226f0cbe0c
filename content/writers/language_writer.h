#pragma once

#include "core/byte_reader.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

// The texts of all languages as they are written by hand: the word `languages` or the
// number of a phrase on a line of its own, then, indented, its text in each language.
//
//   languages
//       English
//       Deutsch
//   436
//       DONE
//       FERTIG
//
// Lines that begin with # say something to the reader; \n in a text is a line break.
struct LanguageSource
{
    using Texts = std::vector<std::u16string>; // one for each language

    Texts names;
    std::map<int, Texts> phrases;
};
LanguageSource ReadLanguageSource(std::string_view text, const std::string& file);

// languages.dat
Bytes WriteLanguageNames(const LanguageSource& source);
// language%i.dat, with `count` phrases; those without a text show "NO_TEXT".
Bytes WritePhrases(const LanguageSource& source, size_t language, int count);
