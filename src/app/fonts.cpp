#include "app/fonts.h"

#include "core/use_counted.h"
#include "script/class_bind.h"

#include <algorithm>

namespace
{
UseCounted<Fonts> fonts;

const MethodTableEntry kFunctions[] = {
    Method<[](Required<const char*> name, Required<const char*> texture, Required<const char*> data,
              Required<float> topPadding)
           {
               if (GetFonts())
                   GetFonts()->AddFont(name.value, texture.value, data.value, topPadding);
           }>("AddFont"),
    Method<[](lua_State* state, Required<const char*> name)
           {
               lua_pushlightuserdata(state, GetFonts() ? GetFonts()->FindFont(name.value) : nullptr);
               return ScriptResults{1};
           }>("GetFont"),
    Method<[](Required<float> scale) { BitmapFont::globalScale = scale; }>("SetGlobalFontScale"),
};
} // namespace

void AcquireFonts()
{
    fonts.Acquire();
}

void ReleaseFonts()
{
    fonts.Release();
}

Fonts* GetFonts()
{
    return fonts.Get();
}

BitmapFont* Fonts::FindFont(const std::string& name) const
{
    const auto found = std::ranges::find(entries_, name, &Entry::name);
    return found == entries_.end() ? nullptr : found->font.get();
}

void Fonts::AddFont(const std::string& name, const std::string& texture, const std::string& data,
                    float topPadding)
{
    const auto known = std::ranges::find(entries_, texture, &Entry::texture);
    std::shared_ptr<BitmapFont> font;
    if (known != entries_.end())
        font = known->font;
    else if (font = BitmapFont::Load(texture, data); font)
        font->topPadding = topPadding;
    if (font)
        entries_.push_back({name, texture, std::move(font)});
}

void Fonts::RegisterScriptFunctions(ScriptState& scripts, const std::string& file)
{
    SetFunctions(scripts.Interpreter(), nullptr, kFunctions);
    scripts.RunFile(file);
}

void Fonts::AddAllFonts(ScriptState& scripts, const std::string& file)
{
    RegisterScriptFunctions(scripts, file);
    lua_State* state = scripts.Interpreter();
    const ScriptStackGuard guard(state);
    const ScriptValueRef scale = scripts.GetGlobal("GlobalFontScale");
    BitmapFont::globalScale = scale.IsNil() ? 1.0f : scale.ToFloat();

    const ScriptValueRef table = scripts.GetGlobal("Fonts");
    if (!table.IsTable())
        return;
    lua_pushnil(state);
    while (lua_next(state, table.Slot()))
    {
        const ScriptValueRef name(state, lua_gettop(state) - 1), font(state, lua_gettop(state));
        if (font.IsTable()) // the folder of the fonts stands there as well
            AddFont(name.ToString(), font.GetFieldString("Texture"), font.GetFieldString("Data"),
                    font.GetFieldFloat("TopPadding"));
        lua_settop(state, name.Slot());
    }
}
