#pragma once

#include <cstdint>
#include <string>

// The game's 256 colours as 0xAARRGGBB: from 32 those of the interface, from 64 those of the players.
void ReadPaletteFile(const std::string& path);
// Black for an index outside 0 to 255.
uint32_t GetPaletteColour(int index, float opacity = 1.0f);
// The colour of a player's car and name, from 0.
uint32_t GetPlayerColour(int place);
