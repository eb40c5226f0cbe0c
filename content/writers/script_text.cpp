#include "writers/script_text.h"

#include "core/format_text.h"

std::string ScriptText(const Vector3& v)
{
    return FormatText("{ %.3f, %.3f, %.3f }", v.x, v.y, v.z);
}
