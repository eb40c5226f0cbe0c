#include "frontend/menu_map.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "render/screen.h"
#include "ui/window_manager.h"
#include "ui/window_painter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr float kPanSeconds = 0.3f, kZoomSeconds = 1.0f;
constexpr float kFlashSeconds = 0.1f; // until full brightness
constexpr float kPulseSeconds = 1.2f; // of the selector
constexpr Vector2 kScreen{640, 480};

const ScriptConstant kTriggers[] = {
    {"MENUTRIGGER_MENUMAP_MAPMOVE_START", MenuMap::MOVE_START},
    {"MENUTRIGGER_MENUMAP_MAPMOVE_END", MenuMap::MOVE_END},
    {"MENUTRIGGER_MENUMAP_ZOOM_START", MenuMap::ZOOM_START},
    {"MENUTRIGGER_MENUMAP_ZOOM_END", MenuMap::ZOOM_END},
};

// Scripts count columns and rows from 1.
MenuMap::Cell ReadCell(float column, float row)
{
    return {std::clamp(static_cast<int>(column), 1, MenuMap::kColumns) - 1,
            std::clamp(static_cast<int>(row), 1, MenuMap::kRows) - 1};
}

// AddWindow({x, y}, {width, height}, resource, group, [an unused value,] column, row)
int AddWindow(MenuMap& map, Vector2 position, Vector2 size, const UiResource& resource, Rounded group,
              lua_State* state)
{
    const int last = lua_gettop(state);
    return map.AddPicture(resource.name, position, size, group,
                          ReadCell(lua_tonumber(state, last - 1), lua_tonumber(state, last)));
}

// SetMapPosition(x, y, [animate]) or SetMapPosition({x, y}, [animate])
void SetMapPosition(MenuMap& map, lua_State* state)
{
    const ScriptValueRef first(state, 2);
    const bool isTable = first.IsTable();
    const int last = isTable ? 3 : 4;
    map.MoveTo(isTable ? first.ToVector2() : Vector2{lua_tonumber(state, 2), lua_tonumber(state, 3)},
               lua_isnoneornil(state, last) || lua_toboolean(state, last));
}

ScriptResults PushPlace(lua_State* state, const std::optional<Vector2>& place)
{
    ScriptResult<std::optional<float>>::Push(state, place ? std::optional(place->x) : std::nullopt);
    ScriptResult<std::optional<float>>::Push(state, place ? std::optional(place->y) : std::nullopt);
    return {2};
}

const MethodTableEntry kMethods[] = {
    Method<[](MenuMap& map) { map.isEnabled = true; }>("Enable"),
    Method<[](MenuMap& map) { map.isEnabled = false; }>("Disable"),
    Method<[](MenuMap& map, float column, float row, Vector2 size)
           { map.AddPiece(ReadCell(column, row), size); }>("AddBackground"),
    Method<[](MenuMap&) {}>("AddPoint"),
    Method<&MenuMap::Reset>("Reset"),
    Method<SetMapPosition>("SetMapPosition"),
    Method<[](const MenuMap& map, lua_State* state) { return PushPlace(state, map.Position()); }>(
        "GetMapPosition"),
    Method<[](MenuMap& map, ScriptValueRef menu) { map.menu = ScriptRegistryRef(menu); }>("SetMenu"),
    {"FadeWindowGroup", MenuMap::lua_FadeWindowGroup},
    Method<[](MenuMap& map, Rounded group, Rounded isVisible) { map.ShowGroup(group, isVisible == 1); }>(
        "SetWindowGroupVisible"),
    Method<[](MenuMap& map, Rounded id) { map.Select(id); }>("SetSelectedWindow"),
    {"SetSelectorResource", MenuMap::lua_SetSelectorResource},
    Method<[](MenuMap& map, Truth isShown) { map.isSelectorShown = isShown; }>("DrawSelector"),
    Method<AddWindow>("AddWindow"),
    Method<[](MenuMap& map, Rounded id) { map.RemovePicture(id); }>("RemoveWindow"),
    Method<[](const MenuMap& map, Rounded id, lua_State* state)
           { return PushPlace(state, map.GetPosition(id)); }>("GetWindowPosition"),
    Method<[](MenuMap& map, Rounded id, Vector2 position, std::optional<Vector2> cell) {
        map.PutPicture(id, position, cell ? std::optional(ReadCell(cell->x, cell->y)) : std::nullopt);
    }>("SetWindowPosition"),
    Method<[](MenuMap& map, float zoom, std::optional<Rounded> mode)
           { map.ZoomTo(zoom, mode.value_or(Rounded{1}) == 1); }>("SetMapZoom"),
};
} // namespace

template <typename Value> bool MenuMap::Way<Value>::Step(double now, float seconds)
{
    if (!isRunning)
        return false;
    const float left = 1.0f - std::min(static_cast<float>(now - start) / seconds, 1.0f);
    current = from + (to - from) * (1.0f - left * left);
    isRunning = left > 0.0f;
    return !isRunning;
}

void MenuMap::BindToScripts(ScriptState& scripts, MenuMap& map)
{
    ClassBind::BindGlobal(scripts.Interpreter(), map, {kMethods});
    SetConstants(scripts.Interpreter(), nullptr, kTriggers);
}

int MenuMap::lua_FadeWindowGroup(lua_State* state)
{
    // The two numbers in between are unused.
    CheckScriptObject<MenuMap>(state, 1).RevealGroup(ScriptArgument<Rounded>::Read(state, 2),
                                                     lua_tonumber(state, 5), lua_tonumber(state, 6));
    return 0;
}

int MenuMap::lua_SetSelectorResource(lua_State* state)
{
    const auto* resource = dynamic_cast<UiResource*>(ToScriptObject(state, 2));
    CheckScriptObject<MenuMap>(state, 1).selector = resource ? resource->name : "";
    return 0;
}

void MenuMap::Reset()
{
    pieces_ = {};
    pictures_.clear();
    selected_ = -1;
    pan_ = {};
    zoom_ = {1.0f, 1.0f, 1.0f};
    clock_ = selectorClock_ = 0.0;
    menu.Reset();
}

void MenuMap::AddPiece(const Cell& cell, const Vector2& size)
{
    pieces_[cell.row][cell.column] = size;
}

// Pieces lie side by side; the first in a row sets its height.
Vector2 MenuMap::PlaceOf(const Cell& cell) const
{
    Vector2 place;
    if (pieces_[cell.row][cell.column] == Vector2())
        return place; // no such piece
    for (int row = 0; row < cell.row; ++row)
        place.y += pieces_[row][0].y;
    for (int column = 0; column < cell.column; ++column)
        place.x += pieces_[cell.row][column].x;
    return place;
}

int MenuMap::AddPicture(const std::string& resource, const Vector2& position, const Vector2& size, int group,
                        const Cell& cell)
{
    pictures_.push_back({nextId_, resource, position, size, group, cell});
    return nextId_++;
}

MenuMap::Picture* MenuMap::Find(int id)
{
    const auto found = std::ranges::find(pictures_, id, &Picture::id);
    return found == pictures_.end() ? nullptr : &*found;
}

void MenuMap::RemovePicture(int id)
{
    std::erase_if(pictures_, [id](const Picture& picture) { return picture.id == id; });
}

void MenuMap::PutPicture(int id, const Vector2& position, const std::optional<Cell>& cell)
{
    Picture* picture = Find(id);
    if (!picture)
        return;
    picture->position = position;
    picture->cell = cell.value_or(picture->cell);
}

std::optional<Vector2> MenuMap::GetPosition(int id) const
{
    const auto found = std::ranges::find(pictures_, id, &Picture::id);
    return found == pictures_.end() ? std::nullopt : std::optional(found->position);
}

void MenuMap::Select(int id)
{
    selected_ = id;
    selectorClock_ = 0.0;
}

void MenuMap::ShowGroup(int group, bool isVisible)
{
    for (Picture& picture : pictures_)
        if (picture.group == group)
            picture.isVisible = isVisible;
}

void MenuMap::RevealGroup(int group, float seconds, float stagger)
{
    double start = clock_;
    for (Picture& picture : pictures_)
    {
        if (picture.group != group || picture.isVisible)
            continue;
        picture.isVisible = true;
        picture.flash = start;
        picture.flashSeconds = seconds;
        if (picture.id == selected_)
            selected_ = -1;
        start += stagger;
    }
}

void MenuMap::MoveTo(const Vector2& position, bool isAnimated)
{
    if (!isAnimated)
    {
        pan_ = {position, position, position};
        return;
    }
    Tell(MOVE_START);
    pan_.Begin(position, clock_);
}

void MenuMap::ZoomTo(float zoom, bool isAnimated)
{
    if (!isAnimated)
    {
        zoom_ = {zoom, zoom, zoom};
        return;
    }
    Tell(ZOOM_START);
    zoom_.Begin(zoom, clock_);
}

void MenuMap::Tell(Trigger trigger) const
{
    if (menu)
        Post(EVENT_MENU_TRIGGER_REF, trigger, menu.Number());
}

void MenuMap::Update(uint32_t milliseconds)
{
    if (!isEnabled)
        return;
    const double seconds = milliseconds * 0.001;
    clock_ += seconds;
    selectorClock_ += seconds;
    if (pan_.Step(clock_, kPanSeconds))
        Tell(MOVE_END);
    if (zoom_.Step(clock_, kZoomSeconds))
        Tell(ZOOM_END);
}

void MenuMap::Draw(WindowPainter& painter)
{
    painter.FadeWithMenus(true);
    for (Picture& picture : pictures_)
        if (isEnabled && picture.isVisible)
            DrawPicture(painter, picture);
}

void MenuMap::DrawPicture(WindowPainter& painter, Picture& picture)
{
    const float scale = 1.0f / zoom_.current;
    const Vector2 place = (PlaceOf(picture.cell) + picture.position - pan_.current * scale) * scale;
    const ScreenRect rect{place.x, place.y, picture.size.x * scale, picture.size.y * scale};
    if (rect.x > kScreen.x || rect.y > kScreen.y || rect.x + rect.width < 0 || rect.y + rect.height < 0)
        return;

    WindowManager& windows = *GetWindowManager();
    const float flashed = picture.flash ? static_cast<float>(clock_ - *picture.flash) : 0.0f;
    if (flashed < 0.0f)
        return; // not its turn yet
    if (!picture.flash || flashed >= kFlashSeconds)
        painter.DrawPicture(windows.FindResource(picture.resource), rect);
    if (picture.flash)
    {
        const float faded = (flashed - kFlashSeconds) / std::max(picture.flashSeconds, 0.001f);
        painter.Fill(rect, WithAlpha(0xFFFFFFFF,
                                     faded < 0.0f ? flashed / kFlashSeconds : std::max(1.0f - faded, 0.0f)));
        if (faded >= 1.0f)
            picture.flash.reset();
        return;
    }
    UiResource* const glow = windows.FindResource(selector);
    if (!isSelectorShown || picture.id != selected_ || !glow)
        return;
    const Vector2 size = glow->GetSize();
    const float pulse = 0.5f + 0.5f * std::sin(selectorClock_ / kPulseSeconds * 2.0 * std::numbers::pi);
    painter.DrawPicture(
        glow, {rect.x + (rect.width - size.x) / 2, rect.y + (rect.height - size.y) / 2, size.x, size.y},
        WithAlpha(0xFFFFFFFF, pulse));
}
