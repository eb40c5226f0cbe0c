#pragma once

#include "frontend/attract_film.h"
#include "frontend/menu_background.h"
#include "frontend/showroom.h"
#include "script/class_bind.h"

#include <cstdint>
#include <optional>
#include <span>

// What stands behind the windows of the menus: a background, in front of it perhaps a car; or a film over
// everything. Scripts reach it through `GUI`, whose first methods these are.
class MenuScenes : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "GUI";
    static std::span<const MethodTableEntry> Methods();
    static std::span<const ScriptConstant> Constants();

    // Made for the first car: not every menu has one.
    Showroom& GetShowroom() { return showroom_ ? *showroom_ : showroom_.emplace(); }
    bool IsCarComing() const { return showroom_ && showroom_->IsCarComing(); }

    MenuBackground background;
    AttractFilm attractFilm;

protected:
    void UpdateScenes(uint32_t milliseconds, bool isMenuChanging);
    void DrawCar(); // 2D drawing has not begun

private:
    std::optional<Showroom> showroom_;
};
