#pragma once

#include "render/screen.h"

// The menu that lies over a race. Races have none yet: it is never open.
class InGameMenu
{
public:
    bool IsMenuOpen() const { return false; }
    bool IsScreenLocked() const { return false; }

    Material material = PlainMaterial();
};
