# Writes C++ constants for the game's texts. The first lines of content/language/phrases.txt describe its format.
#   cmake -DSOURCE=phrases.txt -DHEADER=phrases.h -P phrases.cmake
file(STRINGS ${SOURCE} headings REGEX "^(([0-9]+ )?[A-Z][A-Z0-9_]*|scripts)$" ENCODING UTF-8)
set(constants "#pragma once\n\n// Generated from content/language/phrases.txt: numbers for Translator::Lookup.\n")
foreach(heading ${headings})
    if(heading STREQUAL "scripts")
        break()
    endif()
    if(heading MATCHES "^([0-9]+) (.*)")
        set(number ${CMAKE_MATCH_1})
        set(name ${CMAKE_MATCH_2})
    else()
        math(EXPR number "${number} + 1")
        set(name ${heading})
    endif()
    string(APPEND constants "inline constexpr int PHRASE_${name} = ${number};\n")
endforeach()
# Does not touch the file when only texts have changed.
file(CONFIGURE OUTPUT ${HEADER} CONTENT "${constants}" @ONLY)
