#pragma once

#include "render/material.h"

// The menu that lies over a race. Races have none yet: it is never open.
class InGameMenu
{
public:
    InGameMenu()
    {
        material.shaderIndex = 16; // vertex colours only
        material.blendMode = 1;
    }

    bool IsMenuOpen() const { return false; }
    bool IsScreenLocked() const { return false; }

    Material material; // for plain 2D drawing
};
