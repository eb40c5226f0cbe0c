#pragma once

#include "render/screen.h"
#include "render/text_effects.h"

// The menu that lies over a race. Races have none yet: it is never open.
class InGameMenu
{
public:
    bool IsMenuOpen() const { return false; }
    bool IsScreenLocked() const { return false; }

    void Update(int frameMs) { textEffects.currentTime += static_cast<float>(frameMs) * 0.001f; }

    Material material = PlainMaterial();
    TextEffectList textEffects; // of all that lies over the race
};
