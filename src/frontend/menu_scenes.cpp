#include "frontend/menu_scenes.h"

#include <algorithm>

namespace
{
const ScriptConstant kPoses[] = {
    {"POSE_LEFT", POSE_LEFT},
    {"POSE_RIGHT", POSE_RIGHT},
    {"POSE_CARSHOP", POSE_CARSHOP},
    {"POSE_AWARD", POSE_AWARD},
};

const MethodTableEntry kMethods[] = {
    Method<[](MenuScenes& gui, const char* file)
           { file ? gui.background.ShowPicture(file) : gui.background.ShowNothing(); }>("SetBackground"),
    Method<[](MenuScenes& gui, const char* name)
           { name ? gui.background.ShowFilm(name) : gui.background.ShowNothing(); }>("SetBackgroundVideo"),
    Method<[](MenuScenes& gui, const std::string& name, Truth isQuietAfterwards)
           {
               gui.background.Clear();
               PlayFilm(name, !isQuietAfterwards);
           }>("PlayVideo"),
    Method<[](MenuScenes& gui) { gui.attractFilm.Start(); }>("StartAttract"),
    Method<[](MenuScenes& gui) { gui.attractFilm.End(); }>("EndAttract"),

    Method<[](MenuScenes& gui, Rounded car, Rounded skin) { gui.GetShowroom().LoadCar(car, skin); }>(
        "LoadCar"),
    Method<[](MenuScenes& gui, Rounded skin) { gui.GetShowroom().LoadSkin(skin); }>("LoadCarSkin"),
    Method<[](MenuScenes& gui) { gui.GetShowroom().HideCar(); }>("HideCar"),
    Method<[](MenuScenes& gui, Rounded pose) {
        gui.GetShowroom().SetPose(static_cast<ShowroomPose>(std::clamp<int>(pose, POSE_LEFT, POSE_AWARD)));
    }>("SetCarPose"),
    Method<[](MenuScenes& gui, Rounded turns) { gui.GetShowroom().turns = turns != 0; }>("SetCarRotate"),
    Method<[](MenuScenes& gui, Rounded allows) { gui.GetShowroom().isTurnedByKeys = allows != 0; }>(
        "AllowCarRotate"),
};
} // namespace

std::span<const MethodTableEntry> MenuScenes::Methods()
{
    return kMethods;
}

std::span<const ScriptConstant> MenuScenes::Constants()
{
    return kPoses;
}

void MenuScenes::UpdateScenes(uint32_t milliseconds, bool isMenuChanging)
{
    background.Update(milliseconds, isMenuChanging);
    if (showroom_)
        showroom_->Update(milliseconds);
}

void MenuScenes::DrawCar()
{
    if (!showroom_)
        return;
    showroom_->Render();
    if (showroom_->Cover() > 0.0f)
        background.DrawOver(showroom_->Cover());
}
