#pragma once

#include "render/bitmap_font.h"

#include <span>
#include <string>
#include <string_view>

class SpriteSheet;

// Texts that show keys: "#OK# go on" prints the key's picture in the text. "#33" changes to
// that colour of the palette, and "##" is one "#".

enum ButtonGlyph
{
    BUTTON_SQUARE = 0,
    BUTTON_CROSS = 1,
    BUTTON_CIRCLE = 2,
    BUTTON_TRIANGLE = 3,
    BUTTON_PAD_A = 8,
    BUTTON_PAD_B = 9,
    BUTTON_PAD_X = 10,
    BUTTON_PAD_Y = 11,
    BUTTON_PAD_BACK = 12,
    BUTTON_ENTER = 16,
    BUTTON_ESCAPE = 17,
    BUTTON_DELETE = 18,
    BUTTON_RAGDOLL = 19,
    BUTTON_LEFT_ARROW = 20,
    BUTTON_RIGHT_ARROW = 21,
    BUTTON_LEFT = 24,
    BUTTON_RIGHT = 25,
    BUTTON_COUNT = 26,
};

// The pictures belong to the registry of sheets: whoever loads them forgets them before that goes.
// Without them a key leaves a gap.
void LoadButtonGlyphs();
void ForgetButtonGlyphs();
const SpriteSheet* GetButtonGlyph(int glyph); // null while there is none
// Whoever draws such texts says whether they are for somebody with a game pad.
void ShowPadButtons(bool shown);

// Where a text names a key, and which.
struct ButtonToken
{
    int number = 0; // from 1; 0 when the text begins with something else
    int glyph = 0;
    int menuAction = 0; // a CONTROLLER_BUTTON_ number
    size_t length = 0;
};
ButtonToken MatchButtonToken(std::u16string_view text);

struct ColourCode
{
    int colour = -1; // -1: the text begins with something else
    size_t length = 0;
};
ColourCode ParseColorCode(std::u16string_view text);

struct PlacedGlyph
{
    int glyph = 0;
    float x = 0.0f, y = 0.0f;
};

BitmapFont::Size MeasureButtonText(const BitmapFont& font, std::u16string_view text,
                                   bool firstLineOnly = false);
// Prints the letters, and gives how many keys there are. Those beyond the list's end are left out.
// Each line begins `stepX` further to the right.
int PrintButtonText(BitmapFont& font, float x, float y, std::u16string_view text,
                    std::span<PlacedGlyph> glyphs, float stepX = 0.0f);
// In pixels, with the font's style and alignment.
void DrawButtonText(BitmapFont& font, std::u16string_view text, float x, float y, float stepX = 0.0f);

// With line ends between words, so that no line is wider than that, in the font's own size now. Each
// line has `stepX` less room.
std::u16string WrapButtonText(const BitmapFont& font, std::u16string_view text, float width,
                              float stepX = 0.0f);

// For names inside such a text: a player called "#1" keeps his name.
std::u16string EscapeButtonText(std::u16string_view text);
