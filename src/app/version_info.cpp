#include "app/version_info.h"

#include "script/script_state.h"

VersionInfo ReadVersionInfo()
{
    ScriptState script;
    script.RunFile("data/language/version.ini");

    VersionInfo info;
    info.productVersion = script.GetGlobalInt("ProductVersion");
    info.defaultLanguage = script.GetGlobalInt("DefaultLanguage");
    const ScriptStackGuard guard(script);
    const ScriptValueRef languages = script.GetGlobal("Languages");
    for (int i = 1; languages.IsTable() && i <= languages.Length(); ++i)
    {
        const ScriptStackGuard entryGuard(script);
        const ScriptValueRef entry = ScriptValueRef::FromIndex(languages, i);
        if (entry.IsTable())
            info.languages.push_back({entry.GetFieldInt("File"), entry.GetFieldInt("Id")});
    }
    return info;
}
