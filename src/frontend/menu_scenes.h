#pragma once

#include "frontend/attract_film.h"
#include "frontend/menu_background.h"
#include "frontend/showroom.h"
#include "script/class_bind.h"

#include <cstdint>
#include <optional>
#include <span>

// What lies behind the windows of the menus: a background, and sometimes a car in front of it; or a film that
// covers everything. Scripts use it through `GUI`, which starts with these methods.
class MenuScenes : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "GUI";
    static std::span<const MethodTableEntry> Methods();
    static std::span<const ScriptConstant> Constants();

    // Created on first use, since not every menu shows a car.
    Showroom& GetShowroom() { return showroom_ ? *showroom_ : showroom_.emplace(); }
    bool IsCarComing() const { return showroom_ && showroom_->IsCarComing(); }

    MenuBackground background;
    AttractFilm attractFilm;

protected:
    void UpdateScenes(uint32_t milliseconds, bool isMenuChanging);
    void DrawCar(); // call this outside Begin2D and End2D

private:
    std::optional<Showroom> showroom_;
};
