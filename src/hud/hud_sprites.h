#pragma once

#include "render/sprite_sheet.h"

#include <initializer_list>

// Loads images from a sprite sheet in data/global/overlay. The sprite sheet registry owns them.
inline void LoadHudSprites(const char* sheet, BlendMode blending,
                           std::initializer_list<SpriteSheetRegistry::Request> pictures)
{
    GetSpriteSheetRegistry()->Load("data/global/overlay", sheet, {pictures.begin(), pictures.size()},
                                   blending);
}
