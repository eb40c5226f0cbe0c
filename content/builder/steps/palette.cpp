// The game's 256 indexed colours; texts select them with codes like "#33".
#include "art/style.h"
#include "builder/data_set.h"
#include "writers/byte_writer.h"

#include <array>

namespace
{
struct Entry
{
    int number;
    Colour colour;
};

// In a derby, the marks over cars also get darker with their damage, for whoever cannot tell green from red.
constexpr Colour kUndamaged = Mix(style::kDrivers[3], style::kPaper, 0.5f);

const Entry kEntries[] = {
    {0, style::kInk},     {1, style::kPaper},
    {2, style::kSteel}, // unavailable keys
    {3, style::kSun},     {4, style::kSignal},
    {5, style::kLagoon},

    {32, style::kSun},   // titles
    {33, style::kSun},   // selected
    {34, style::kPaper}, // not selected
    {35, kUndamaged},    // a car in a derby, from undamaged
    {36, style::kSun},    {37, Mix(style::kSun, style::kSignal, 0.5f)},
    {38, style::kSignal}, // to wrecked
    {39, style::kPaper},  // HUD: captions, other drivers
    {40, style::kPaper},  // the first two banners
    {41, style::kSun},    // the player's own name and values
    {42, style::kPaper},  // large digits
    {43, style::kSignal}, // warnings
    {44, style::kSteel},  // wrecks
    {45, style::kSignal}, // diamonds
    {46, style::kInk},    // clubs
    {47, style::kSignal}, // hearts
    {48, style::kInk},    // spades
};

// The player with the first controller, then eliminated drivers, then everybody else.
constexpr int kFirstDriver = 64;
constexpr int kOut = 65;
} // namespace

void MakeFiles(DataSet& files)
{
    std::array<Colour, 256> colours{};
    colours.fill(style::kPaper);
    for (const Entry& entry : kEntries)
        colours[static_cast<size_t>(entry.number)] = entry.colour;
    colours[kFirstDriver] = style::kDrivers[0];
    colours[kOut] = style::kSteel;
    for (size_t i = 1; i < style::kDrivers.size(); ++i)
        colours[kOut + i] = style::kDrivers[i];

    ByteWriter file;
    for (const Colour& colour : colours)
        for (const float part : {colour.r, colour.g, colour.b})
            file.Write(static_cast<uint8_t>(part * 255.0f + 0.5f));
    files.Add("data/global/overlay/palette.act", file.Take());
}
