#pragma once

#include "art/colour.h"
#include "art/style.h"
#include "shapes/sight_mesh.h"

// The signs of the stunt fair's stalls, in the order of the games.
struct StallSign
{
    const char* text;
    Colour back, letters;
};
inline constexpr StallSign kStallSigns[] = {
    {"CURLING", Hex(0x2f6fd0), style::kPaper},     {"BULLSEYE", style::kSignal, style::kPaper},
    {"HIGH JUMP", style::kLagoon, style::kPaper},  {"SKIPPING STONE", style::kInk, style::kSun},
    {"RING OF FIRE", style::kSignal, style::kSun}, {"DARTS", Hex(0x2f8a4a), style::kPaper},
    {"BREAKDOWN", style::kSun, style::kInk},       {"ROYAL FLUSH", Hex(0x8e2f2a), style::kPaper},
    {"SKI JUMP", style::kPaper, Hex(0x2f6fd0)},    {"FIELD GOAL", Hex(0x2f8a4a), style::kSun},
    {"BOWLING", Hex(0x9a4fc4), style::kPaper},     {"BASKETBALL", Hex(0xf08a2c), style::kInk},
    {"BASEBALL", style::kPaper, style::kSignal},   {"SOCCER", style::kInk, style::kPaper},
};

// The areas of stalls.dds, in sixteenths of its side.
namespace stall_pictures
{
constexpr SightPicture OfStall(int left, int top, int width, int height)
{
    return {left, top, width, height, false, true};
}
constexpr SightPicture NameOf(int game) // from 0
{
    return OfStall(game % 2 * 8, game / 2 * 2, 8, 2);
}
inline constexpr float kDigitWidth = 0.56f; // as a fraction of its height, on signs
constexpr SightPicture Digit(int digit)
{
    return OfStall(digit, 14, 1, 1);
}
inline constexpr SightPicture kHere = OfStall(12, 14, 4, 2);
} // namespace stall_pictures
