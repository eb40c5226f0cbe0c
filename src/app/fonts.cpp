#include "app/fonts.h"

#include "core/use_counted.h"
#include "render/render_device.h"
#include "script/class_bind.h"

#include <algorithm>
#include <cstdio>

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
    {"SetGlobalFontScale", Fonts::lua_SetGlobalFontScale},
};

constexpr const char* kAddAllFonts = R"(
    SetGlobalFontScale(GlobalFontScale or 1)
    for name, font in pairs(Fonts) do
        if name ~= "DataPath" then
            AddFont(name, font.Texture, font.Data, font.TopPadding or 0)
        end
    end)";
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

int Fonts::lua_SetGlobalFontScale(lua_State* state)
{
    BitmapFont::globalScale = luaL_checknumber(state, 1);
    return 0;
}

BitmapFont* Fonts::FindFont(const std::string& name) const
{
    const auto found = std::ranges::find(entries_, name, &Entry::name);
    return found == entries_.end() ? nullptr : found->font.get();
}

void Fonts::AddFont(const std::string& name, const std::string& texture, const std::string& data,
                    float topPadding)
{
    if (FindFont(name))
        return;
    const auto known = std::ranges::find(entries_, texture, &Entry::texture);
    std::shared_ptr<BitmapFont> font;
    if (known != entries_.end())
        font = known->font;
    else if (font = BitmapFont::Load(texture, data); font)
        font->topPadding = topPadding;
    if (font)
        entries_.push_back({name, texture, std::move(font)});
}

void Fonts::AddAllFonts(ScriptState& scripts, const std::string& file)
{
    lua_State* state = scripts.Interpreter();
    SetFunctions(state, nullptr, kFunctions);
    // The file chooses the font textures that match this resolution.
    for (const auto& [name, pixels] : {std::pair{"ScreenWidth", GetRenderDevice()->screenWidth},
                                       {"ScreenHeight", GetRenderDevice()->screenHeight}})
    {
        lua_pushinteger(state, pixels);
        lua_setglobal(state, name);
    }
    scripts.RunFile(file);
    const ScriptStackGuard guard(scripts);
    if (scripts.LoadBuffer(kAddAllFonts, "(string)") != 0 || lua_pcall(scripts.Interpreter(), 0, 0, 0) != 0)
        std::fprintf(stderr, "%s: %s\n", file.c_str(), lua_tostring(scripts.Interpreter(), -1));
}
