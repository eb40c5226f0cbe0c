#pragma once

#include "render/material.h"

// The menu that lies over a race. Races have none yet: it is never open.
class InGameMenu
{
public:
    InGameMenu()
    {
        material.blendMode = 1;
        material.UseShader(16); // vertex colours only
    }

    bool IsMenuOpen() const { return false; }
    bool IsScreenLocked() const { return false; }

    Material material; // for plain 2D drawing
};
