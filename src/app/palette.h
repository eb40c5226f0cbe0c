#pragma once

#include <cstdint>
#include <string>

// The game's 256 colours as 0xAARRGGBB: the interface's from 32, the players' from 64.
void ReadPaletteFile(const std::string& path);
uint32_t GetPaletteColour(int index); // opaque black outside 0 to 255
