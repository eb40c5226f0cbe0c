#pragma once

#include "core/maths.h"
#include "render/material.h"
#include "render/resources.h"
#include "render/tiled_picture.h"
#include "script/method.h"
#include "script/script_object.h"
#include "ui/screen_quad.h"

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

class BitmapFont;
class Window;

// A picture, a colour or a font that windows show. Scripts find it by its name.
class UiResource : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "UiResource";

    // What it is to the window that gets it.
    enum Kind
    {
        BITMAP = 0,
        BITMAP_ACTIVE = 1, // the picture of something chosen
        BITMAP_INACTIVE = 2,
        BITMAP_LARGE = 3, // fills the screen
        COLOR = 4,
        FONT = 6,
        SUBBITMAP = 8, // only for NewResource: a part of a picture, whose kind is told beside it
    };

    // The picture's pixels are read when somebody wants its size, draws it, or calls Load. A file that
    // is not there ends the program.
    UiResource(std::string name, Kind kind, const std::string& fileName, int textureGroup);
    UiResource(std::string name, BitmapFont& font);
    UiResource(std::string name, uint32_t colour);

    void Load();

    // Units of the screen. On wide screens, whose units are wider than high, a picture keeps its shape.
    Vector2 GetSize() const;
    // The same as if a unit were square. A picture has as many as it has pixels, until told otherwise.
    Vector2 GetPlainSize() const;

    // Of a font, in units and in its own size
    Vector2 MeasureText(std::u16string_view text) const;

    const std::string name;
    const Kind kind;
    std::string group;            // of the menu that made it, or "SYSTEM"
    uint32_t colour = 0xFFFFFFFF; // ARGB
    BitmapFont* font = nullptr;
    PicturePart part;                 // of the file
    std::optional<Vector2> imageSize; // of the whole file, in units
    std::optional<float> fadeStart;   // a highlight pulses over the picture since then, in the menus' seconds
    Material material;
    TiledPicture tiles; // of a BITMAP_LARGE

private:
    const std::string fileName_;
    TextureRef texture_;
};

// A place for a resource in a window. The window fills it with those that a script attaches, and
// empties it when one goes.
class ResourceSlot
{
public:
    // Without kinds only its owner fills it.
    explicit ResourceSlot(Window& owner, std::initializer_list<UiResource::Kind> kinds = {});
    ResourceSlot(const ResourceSlot&) = delete;
    ResourceSlot& operator=(const ResourceSlot&) = delete;

    bool Takes(UiResource::Kind kind) const { return (kinds_ >> kind & 1) != 0; }
    void Set(UiResource* resource) { resource_ = resource; }

    operator UiResource*() const { return resource_; }
    UiResource* operator->() const { return resource_; }

private:
    UiResource* resource_ = nullptr;
    uint32_t kinds_ = 0; // a bit for each
};

// What a script may write for a resource: the resource, or its name.
struct NamedResource
{
    UiResource* resource = nullptr;
    operator UiResource*() const { return resource; }
};
template <> struct ScriptArgument<NamedResource>
{
    static NamedResource Read(lua_State* state, int slot);
};
