#pragma once

#include <cstdint>
#include <vector>

// What data/language/version.ini says about this edition of the game.
struct VersionInfo
{
    struct Language
    {
        int32_t file; // the number in language%i.dat
        int32_t id;   // the system's number of the language: 9 English, 7 German
    };

    int32_t productVersion = 0; // 1 United States, 2 Germany, others Europe
    int32_t defaultLanguage = 0;
    std::vector<Language> languages;
};

VersionInfo ReadVersionInfo();
