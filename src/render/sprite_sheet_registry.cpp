#include "core/use_counted.h"
#include "render/sprite_sheet.h"
#include "render/texture.h"
#include "render/texture_manager.h"
#include "script/script_state.h"

#include <cstdio>

namespace
{
constexpr uint32_t kSheetFlags = MATERIAL_TWO_SIDED | MATERIAL_NO_DEPTH_WRITE | MATERIAL_ALPHA_TEST;

UseCounted<SpriteSheetRegistry> registry;

// {x, y, width, height} in pixels of the sheet. Pixel centres are whole numbers, so texture coordinates are
// half a texel further on.
SpriteSheet::Frame ReadFrame(const ScriptValueRef& rect, const Vector2& sheet)
{
    const Vector4 r = rect.ToVector4();
    return {r.z,
            r.w,
            (r.x + 0.5f) / sheet.x,
            (r.y + 0.5f) / sheet.y,
            (r.x + r.z + 0.5f) / sheet.x,
            (r.y + r.w + 0.5f) / sheet.y};
}

// One rectangle, or an array of them.
std::vector<SpriteSheet::Frame> ReadFrames(const ScriptValueRef& field, const Vector2& sheet)
{
    const ScriptStackGuard guard(field.Interpreter());
    if (!ScriptValueRef::FromIndex(field, 1).IsTable())
        return {ReadFrame(field, sheet)};
    std::vector<SpriteSheet::Frame> frames;
    for (int i = 1; i <= field.Length(); ++i)
    {
        const ScriptStackGuard frameGuard(field.Interpreter());
        frames.push_back(ReadFrame(ScriptValueRef::FromIndex(field, i), sheet));
    }
    return frames;
}
} // namespace

void AcquireSpriteSheetRegistry()
{
    registry.Acquire();
}

void ReleaseSpriteSheetRegistry()
{
    registry.Release();
}

SpriteSheetRegistry* GetSpriteSheetRegistry()
{
    return registry.Get();
}

SpriteSheetRegistry::SpriteSheetRegistry()
{
    nullMaterial_.name = "NullMaterial";
    nullMaterial_.flags = kSheetFlags;
    nullMaterial_.alphaReference = 1;
    nullMaterial_.blendMode = BLEND_ADD; // without a texture it is black, and adding black changes nothing
    nullPicture_.material = &nullMaterial_;
    nullPicture_.frames.push_back({8.0f, 8.0f, 0.0f, 0.0f, 0.0f, 0.0f});
}

Material* SpriteSheetRegistry::FindMaterial(Texture* texture, uint32_t blendMode, const std::string& sheet)
{
    for (const auto& material : materials_)
        if (material->textures[0] == texture && material->blendMode == blendMode)
            return material.get();
    auto material = std::make_unique<Material>();
    material->name = sheet;
    material->textures[0] = texture;
    material->blendMode = blendMode;
    material->flags = kSheetFlags;
    material->alphaReference = 1;
    return materials_.emplace_back(std::move(material)).get();
}

void SpriteSheetRegistry::Load(const std::string& folder, const std::string& sheet,
                               std::span<const Request> requests, uint32_t blendMode, int textureGroup)
{
    const std::string path = folder + "/" + sheet;
    Texture* texture = GetTextureManager()->GetTexture(textureGroup, path + ".tga", TEXTURE_ON_SCREEN);
    Material* material = FindMaterial(texture, blendMode, sheet);

    ScriptState script;
    script.RunFile(path + ".ked");
    const Vector2 size = script.GetGlobalVector2((sheet + "_size").c_str());
    const ScriptValueRef table = script.GetGlobal(sheet.c_str());
    for (const Request& request : requests)
    {
        const ScriptStackGuard guard(script);
        const ScriptValueRef field = table.GetField(request.name);
        if (!field.IsTable())
        {
            std::fprintf(stderr, "%s.ked has no sprite \"%s\"\n", path.c_str(), request.name);
            *request.picture = &nullPicture_;
            continue;
        }
        auto picture = std::make_unique<SpriteSheet>();
        picture->material = material;
        picture->frames = ReadFrames(field, size);
        *request.picture = picture.get();
        pictures_.push_back(std::move(picture));
    }
}
