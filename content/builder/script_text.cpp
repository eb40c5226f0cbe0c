#include "builder/script_text.h"

#include <cstdio>

std::string ScriptText(const Vector3& v)
{
    char text[64];
    std::snprintf(text, sizeof text, "{ %.3f, %.3f, %.3f }", v.x, v.y, v.z);
    return text;
}
