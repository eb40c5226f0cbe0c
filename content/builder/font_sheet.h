#pragma once

#include "art/canvas.h"
#include "art/lettering.h"
#include "writers/font_writer.h"

#include <vector>

struct TypeStyle
{
    const char* face;
    bool isLeaning;
    // Shares of a line's height. Accents need room above a capital, tails below the line.
    float capitals;
    float baseline;
};

// How one of the game's fonts looks. Sizes are units of the 640 x 480 screen.
struct FontLook
{
    const char* name;
    TypeStyle type;
    float height;            // of a line
    float edge;              // of ink around each letter
    float usualScale = 1.0f; // at which the game mostly draws it
};

// The pixels that a screen has for each unit.
struct PixelsPerUnit
{
    float x, y;
};

// All letters of a font, drawn pixel for pixel as they will stand on one kind of screen, so
// that nothing is left for the game to smooth.
class FontSheet
{
public:
    // What the game has to multiply the font's numbers by. They count thirds of a pixel:
    // so they are whole for a font that is mostly drawn at 3/4 of its size as well.
    static float GlobalScale(PixelsPerUnit screen) { return 1.0f / (kStepsPerPixel * screen.x); }

    FontSheet(const FontLook& look, PixelsPerUnit screen);

    Bytes Texture() const { return ToTga(canvas_); }
    Bytes Description() const { return WriteFont(source_); }

private:
    static constexpr float kStepsPerPixel = 3.0f;

    struct Letter
    {
        Path outline;                         // from the pen's place on the line
        int left = 0, width = 0, advance = 0; // pixels
    };

    Letter Fit(const Typeface& face, char16_t code) const;
    Letter MissingLetter() const;
    Letter Measured(Path outline, int advance) const;
    void AlignDigits(std::vector<Letter>& letters) const;
    FontGlyph Place(const Letter& letter, int x, int y);

    FontLook look_;
    int lineHeight_, baseline_;
    float capitals_, edge_;
    Canvas canvas_{1, 1};
    FontSource source_;
};
