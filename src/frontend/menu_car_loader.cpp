#include "frontend/menu_car_loader.h"

#include "career/car_database.h"
#include "core/fatal_error.h"
#include "core/property_db.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "world/ground_light.h"
#include "world/track_look.h"

#include <algorithm>

namespace
{
const std::string kFolder = "data/menu/cars/";

std::string ShapeFile(int car)
{
    return kFolder + "menucar_" + std::to_string(car) + ".kgm";
}

std::string SkinFile(int car, int skin)
{
    return kFolder + "car_" + std::to_string(car) + "/skin" + std::to_string(skin) + ".dds";
}

// Moves the first match to the front.
template <typename List, typename Test> bool Use(List& list, Test test)
{
    const auto found = std::ranges::find_if(list, test);
    if (found == list.end())
        return false;
    std::rotate(list.begin(), found, found + 1);
    return true;
}

float WindowBrightness(int car)
{
    constexpr float kUsual = 0.75f;
    const CarDatabase& cars = *GetCarDatabase();
    const PropertyDb* table = PropertyDb::GetRoot()->FindTable(cars.TablePath(cars.GetIndex(car)));
    return table && table->HasProperty("WindowBrightness") ? table->GetFloat("WindowBrightness") : kUsual;
}
} // namespace

bool MenuCarLoader::HasCar(int number)
{
    return KCORE::File::Exists(ShapeFile(number));
}

void MenuCarLoader::ForgetFolders()
{
    GetTextureManager()->SetSearchDir("");
    GetTextureManager()->SetSecondarySearchDir("");
}

bool MenuCarLoader::FindShape()
{
    return Use(shapes_, [this](const auto& shape) { return shape && shape->car == car_; });
}

bool MenuCarLoader::FindSkin()
{
    return Use(skins_, [this](const Skin& skin) { return skin.car == car_ && skin.number == skin_; });
}

void MenuCarLoader::Load(int number, int skin)
{
    car_ = number;
    shapeFile_.Cancel();
    const auto isKept = [this](const auto& shape) { return shape && shape->car == car_; };
    if (std::ranges::none_of(shapes_, isKept))
        shapeFile_.Start(ShapeFile(car_));
    LoadSkin(skin);
}

void MenuCarLoader::LoadSkin(int skin)
{
    skin_ = KCORE::File::Exists(SkinFile(car_, skin)) ? skin : 1;
    skinFile_.Cancel();
    if (FindSkin())
        Paint();
    else
        skinFile_.Start(SkinFile(car_, skin_));
}

void MenuCarLoader::Poll()
{
    shapeFile_.Poll();
    if (!skinFile_.Poll())
        return;
    skins_.back() = {car_, skin_, GetRenderDevice()->CreateTextureFromMemory(nullptr, skinFile_.Data(), 0)};
    FindSkin();
    Paint();
}

MeshNode& MenuCarLoader::TakeModel()
{
    if (!FindShape())
    {
        BuildShape();
        FindShape();
    }
    Paint();
    return shapes_[0]->model->nodes.front();
}

void MenuCarLoader::BuildShape()
{
    auto shape = std::make_unique<Shape>();
    shape->car = car_;
    shape->glass.w = WindowBrightness(car_);
    CarMaterials& materials = shape->materials;
    materials.Load({.folder = "data/cars/car_" + std::to_string(car_) + "/", .tyreSkin = car_});
    const auto make = [&](const MaterialDescription& description)
    {
        if (description.shaderIndex != SHADER_GROUND_SHADOW)
            return materials.Make(description);
        materials.shadow.textures[0] =
            GetTextureManager()->GetTexture(TEXTURES_CARS, description.textures[0], 0);
        return &materials.shadow;
    };
    shape->model = std::make_unique<Model>(shapeFile_.Data(), ShapeFile(car_), make);
    materials.AttachEnvironmentMaps(place_.cubeMaps[0].get(), place_.cubeMaps[1].get());
    for (Surface& surface : shape->model->surfaces)
        if (surface.material->shaderIndex == SHADER_WINDOW)
            surface.drawConstants = &shape->glass;
        else if (surface.material->shaderIndex == SHADER_LAMP)
            surface.material->textures[1] = materials.lightGlow;
    if (shape->model->nodes.empty())
        FatalError("%s: expected a car model", ShapeFile(car_).c_str());
    shape->model->nodes.front().drawParameter = GroundLightRecord{}.DrawWord();
    shapes_.back() = std::move(shape);
    ForgetFolders();
}

// Cars in menus are never damaged, but the paint shader blends both textures.
void MenuCarLoader::Paint()
{
    if (!shapes_[0] || shapes_[0]->car != car_ || skins_[0].car != car_)
        return;
    for (Material* paint : shapes_[0]->materials.paint)
        paint->textures[0] = paint->textures[2] = skins_[0].texture.get();
}
