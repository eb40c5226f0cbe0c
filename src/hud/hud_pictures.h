#pragma once

#include "render/sprite_sheet.h"

#include <initializer_list>

// Finds pictures of a sheet in data/global/overlay. They belong to the registry of sheets.
inline void LoadHudPictures(const char* sheet, BlendMode blending,
                            std::initializer_list<SpriteSheetRegistry::Request> pictures)
{
    GetSpriteSheetRegistry()->Load("data/global/overlay", sheet, {pictures.begin(), pictures.size()},
                                   blending);
}
