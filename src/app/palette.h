#pragma once

#include <cstdint>
#include <string>

// The game's 256 colours as 0xAARRGGBB: the interface's from 32, the players' from 64.
void ReadPaletteFile(const std::string& path);
// More or less opaque. Black outside 0 to 255.
uint32_t GetPaletteColour(int index, float opacity = 1.0f);
// Of a player's car and name; from 0.
uint32_t GetPlayerColour(int place);
