#include "vehicle/panel_values.h"

#include "script/script_state.h"

namespace
{
void RequireNumbers(const ScriptValueRef& table, const std::string& panel, const char* key, int count)
{
    const ScriptStackGuard guard(table.Interpreter());
    const ScriptValueRef list = table.GetField(key);
    if (!list.IsTable() || list.Length() < count)
        table.Refuse("panel %s: expected %d numbers for %s", panel.c_str(), count, key);
}
} // namespace

Vector2 ReadPanelPair(const ScriptValueRef& table, const std::string& panel, const char* key)
{
    RequireNumbers(table, panel, key, 2);
    return table.GetFieldVector2(key);
}

Vector3 ReadPanelTriple(const ScriptValueRef& table, const std::string& panel, const char* key)
{
    RequireNumbers(table, panel, key, 3);
    return table.GetFieldVector3(key);
}
