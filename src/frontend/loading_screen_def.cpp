#include "frontend/loading_screen_def.h"

#include "app/controls_text.h"
#include "app/palette.h"
#include "app/phrases.h"
#include "app/screen_pen.h"
#include "app/translator.h"
#include "core/input_manager.h"
#include "render/render_device.h"
#include "render/screen.h"
#include "script/script_state.h"

#include <algorithm>

namespace
{
constexpr uint32_t kWhite = 0xFFFFFFFF;

Vector2 SizeOf(const ScriptValueRef& table)
{
    return {table.GetFieldFloat("Width"), table.GetFieldFloat("Height")};
}
} // namespace

void LoadingScreenDef::Read(ScriptState& script, const std::string& path)
{
    const ScriptStackGuard guard(script);
    script.RunFile(path);
    const char* picture = script.GetGlobal("Background").ToString();
    background = picture ? picture : "";
    if (const ScriptValueRef animation = script.GetGlobal("LoadingAnimation"); animation.IsTable())
        ReadAnimation(animation);
    if (const ScriptValueRef bar = script.GetGlobal("LoadingBar"); bar.IsTable())
        ReadBar(bar);
    const int count = script.GetGlobalInt("ItemCount");
    const ScriptValueRef items = script.GetGlobal("Items");
    for (int i = 1; i <= count; ++i)
    {
        const ScriptStackGuard itemGuard(script);
        items_.push_back(ReadItem(ScriptValueRef::FromIndex(items, i)));
    }
    plain_ = PlainMaterial();
}

void LoadingScreenDef::ReadAnimation(const ScriptValueRef& table)
{
    position_ = table.GetFieldVector2("Position");
    size_ = SizeOf(table);
    frameMs_ = table.GetFieldFloat("FrameTime");
    const ScriptValueRef files = table.GetField("Files");
    for (int i = 1; i <= table.GetFieldInt("Frames"); ++i)
    {
        const ScriptStackGuard guard(table.Interpreter());
        frames_.emplace_back().file = ScriptValueRef::FromIndex(files, i).GetFieldString("Name");
    }
}

void LoadingScreenDef::ReadBar(const ScriptValueRef& table)
{
    hasBar_ = true;
    position_ = table.GetFieldVector2("Position");
    size_ = SizeOf(table);
    bar_.file = table.GetFieldString("Image");
}

LoadingScreenDef::Item LoadingScreenDef::ReadItem(const ScriptValueRef& table)
{
    Item item;
    item.type = static_cast<Item::Type>(table.GetFieldInt("ItemType"));
    item.position = table.GetFieldVector2("Position");
    item.size = SizeOf(table);
    item.colour = static_cast<int>(table.GetFieldFloat("ColorId"));
    item.alpha = std::clamp(table.GetFieldFloat("Alpha", 1.0f), 0.0f, 1.0f);
    if (item.type == Item::TEXT)
    {
        item.phrase = table.GetFieldInt("Identifier");
        item.font = table.GetFieldString("Font");
        item.centred = table.GetFieldFloat("Center") != 0.0f;
        item.stepX = table.GetFieldFloat("XShiftPerLine");
    }
    if (item.type == Item::IMAGE)
    {
        item.picture.file = table.GetFieldString("File");
        const Vector2 whole = table.GetFieldVector2("TexSize");
        const Vector4 part = table.GetFieldVector4("TexCoords");
        item.part = {part.x / whole.x, part.y / whole.y, part.z / whole.x, part.w / whole.y};
    }
    return item;
}

void LoadingScreenDef::Picture::Load()
{
    if (file.empty())
        return;
    texture = GetRenderDevice()->LoadTexture(nullptr, file, TEXTURE_ONE_LEVEL);
    material.name = file;
    material.textures[0] = texture.get();
    material.blendMode = BLEND_ALPHA;
    material.alphaReference = 0;
    material.flags = MATERIAL_NO_DEPTH_WRITE;
}

void LoadingScreenDef::Picture::Release()
{
    material.textures[0] = nullptr;
    texture.reset();
}

void LoadingScreenDef::Picture::Draw(const Vector2& place, const Vector2& size, const Vector4& part,
                                     uint32_t colour)
{
    const Vector2 scale = ScreenScale();
    GetRenderDevice()->SetSpriteMaterial(&material);
    GetRenderDevice()->AddSprite({place.x * scale.x, place.y * scale.y, (place.x + size.x) * scale.x,
                                  (place.y + size.y) * scale.y, part.x, part.y, part.z, part.w, colour});
}

void LoadingScreenDef::LoadImages()
{
    bar_.Load();
    for (Picture& frame : frames_)
        frame.Load();
    for (Item& item : items_)
        item.picture.Load();
}

void LoadingScreenDef::ReleaseImages()
{
    bar_.Release();
    for (Picture& frame : frames_)
        frame.Release();
    for (Item& item : items_)
        item.picture.Release();
}

void LoadingScreenDef::Draw(uint32_t timeMs, float progress)
{
    RenderDevice& device = *GetRenderDevice();
    device.Begin2D();
    for (Item& item : items_)
        DrawItem(item);
    if (!frames_.empty() && !hasBar_)
        DrawAnimation(timeMs);
    if (hasBar_)
        DrawBar(timeMs, progress);
    device.End2D();
}

void LoadingScreenDef::DrawItem(Item& item)
{
    const uint32_t colour = WithAlpha(GetPaletteColour(item.colour), item.alpha);
    switch (item.type)
    {
    case Item::TEXT:
        return DrawText(item, colour);
    case Item::IMAGE:
        return item.picture.Draw(item.position, item.size, item.part, colour);
    case Item::RECTANGLE:
    {
        const Vector2 scale = ScreenScale();
        GetRenderDevice()->SetSpriteMaterial(&plain_);
        GetRenderDevice()->AddSprite({item.position.x * scale.x, item.position.y * scale.y,
                                      (item.position.x + item.size.x) * scale.x,
                                      (item.position.y + item.size.y) * scale.y, 0, 0, 1, 1, colour});
        return;
    }
    }
}

void LoadingScreenDef::DrawText(const Item& item, uint32_t colour)
{
    const ScreenPen pen(item.font, colour, item.centred ? TEXT_CENTRED : TEXT_LEFT);
    std::u16string text = Translator::Lookup(item.phrase);
    const bool isThrowing = item.phrase == PHRASE_THROWING_KEYS;
    const InputManager* input = GetInputManager();
    if (const Controller* held = input ? input->GetController(input->lastAnsweringController) : nullptr;
        held && (isThrowing || item.phrase == PHRASE_ALL_KEYS))
    {
        text = isThrowing ? DescribeThrowing(*held) : DescribeDriving(*held);
        text.replace(text.find(u'\n'), 1, u"   ");
    }
    const auto [x, y] = item.position;
    if (item.centred)
        pen.Write(kVirtualWidth / 2, y, text);
    else if (item.size.x == 0.0f)
        pen.Write(x, y, text);
    else
        pen.WriteWrapped(x, y, text, item.size.x, item.stepX);
}

void LoadingScreenDef::DrawAnimation(uint32_t timeMs)
{
    const auto frame = static_cast<size_t>(static_cast<float>(timeMs) / std::max(frameMs_, 1.0f));
    // Wide screens show more of the background on both sides, so this stays in the middle.
    const Vector2 unit = ScreenScale();
    const float narrow = std::min(unit.y / unit.x, 1.0f), middle = kVirtualWidth / 2;
    frames_[frame % frames_.size()].Draw({middle + (position_.x - middle) * narrow, position_.y},
                                         {size_.x * narrow, size_.y}, {0, 0, 1, 1}, kWhite);
}

// Its texture scrolls, to show that the game is still running.
void LoadingScreenDef::DrawBar(uint32_t timeMs, float progress)
{
    constexpr float kLeast = 0.1f; // never empty
    constexpr uint32_t kRoundMs = 1024;
    const float filled = std::clamp(kLeast + (1.0f - kLeast) * progress, 0.0f, 1.0f);
    const float start = 1.0f - static_cast<float>(timeMs % kRoundMs) / kRoundMs;
    bar_.Draw(position_, {size_.x * filled, size_.y}, {start, 0.015625f, start + filled, 0.9375f}, kWhite);
}
