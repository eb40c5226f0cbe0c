#include "ui/ui_resource.h"

#include "render/bitmap_font.h"
#include "render/screen.h"
#include "render/texture.h"
#include "render/texture_manager.h"
#include "ui/window_manager.h"

#include <algorithm>

UiResource::UiResource(std::string name, Kind kind, const std::string& fileName, int textureGroup)
    : name(std::move(name)), kind(kind), fileName_(fileName)
{
    if (kind == BITMAP_LARGE)
        return;
    texture_ = GetTextureManager()
                   ->GetTexture(textureGroup, fileName, TEXTURE_ON_SCREEN | TEXTURE_COMPRESSED)
                   ->shared_from_this(); // the texture group may be released before the menu that asked last
    material.name = this->name;
    material.textures[0] = texture_.get();
    material.blendMode = BLEND_ALPHA;
    material.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0;
}

UiResource::UiResource(std::string name, BitmapFont& font) : name(std::move(name)), kind(FONT), font(&font) {}

UiResource::UiResource(std::string name, uint32_t colour) : name(std::move(name)), kind(COLOR), colour(colour)
{
}

void UiResource::Load()
{
    if (texture_)
        TextureManager::Load(*texture_);
    else if (kind == BITMAP_LARGE && !tiles.IsLoaded())
        tiles.Load(fileName_);
}

Vector2 UiResource::GetPlainSize() const
{
    if (font)
        return {0.0f, font->MeasureText(u"").height};
    if (!texture_)
        return {};
    TextureManager::Load(*texture_);
    const Vector2 whole = imageSize.value_or(
        Vector2{static_cast<float>(texture_->width), static_cast<float>(texture_->height)});
    return {whole.x * part.width, whole.y * part.height};
}

Vector2 UiResource::MeasureText(std::u16string_view text) const
{
    const FontDrawState units(*font, 1.0f, 1.0f, colour, TEXT_LEFT);
    const BitmapFont::Size measured = font->MeasureText(text);
    return {measured.width, measured.height};
}

Vector2 UiResource::GetSize() const
{
    // On 5:4 screens the 4:3 layout is squeezed.
    const Vector2 unit = ScreenScale(), plain = GetPlainSize();
    return {plain.x * std::min(unit.y / unit.x, 1.0f), plain.y};
}

ResourceSlot::ResourceSlot(Window& owner, std::initializer_list<UiResource::Kind> kinds)
{
    for (const UiResource::Kind kind : kinds)
        kinds_ |= 1u << kind;
    owner.slots_.push_back(this);
}

NamedResource ScriptArgument<NamedResource>::Read(lua_State* state, int slot)
{
    if (lua_isstring(state, slot))
        return {GetWindowManager()->FindResource(lua_tostring(state, slot))};
    return {ScriptArgument<UiResource*>::Read(state, slot)};
}
