#pragma once

#include "frontend/file_fetch.h"
#include "render/resources.h"
#include "vehicle/car_materials.h"

#include <array>
#include <memory>

class TrackLook;

// Loads the cars for menus in the background. Keeps the last two shapes and the last three skins, so that
// going back reads nothing.
class MenuCarLoader
{
public:
    // Cars reflect this place and take their light from it.
    explicit MenuCarLoader(const TrackLook& place) : place_(place) {}

    static bool HasCar(int number);
    // Some images in menus have the same names as textures of cars and places, so those folders must not be
    // searched.
    static void ForgetFolders();

    // A missing skin is replaced by the first one.
    void Load(int number, int skin);
    void Poll();
    bool IsReady() const { return !shapeFile_.IsReading() && !skinFile_.IsReading(); }
    // The car loaded last. The previous one stays in memory as well.
    MeshNode& TakeModel();
    // Repaints that car once the skin is loaded.
    void LoadSkin(int skin);

private:
    struct Shape
    {
        int car;
        CarMaterials materials;
        Vector4 glass{0.5f, 0.5f, 0.5f, 0.75f}; // tint, and brightness in w
        std::unique_ptr<Model> model;
    };
    struct Skin
    {
        int car = 0, number = 0;
        TextureRef texture;
    };

    bool FindShape();
    bool FindSkin();
    void BuildShape();
    void Paint();

    const TrackLook& place_;
    std::array<std::unique_ptr<Shape>, 2> shapes_; // most recently used first
    std::array<Skin, 3> skins_;                    // likewise
    int car_ = 0, skin_ = 0;                       // the latest request
    FileFetch shapeFile_{524288}, skinFile_{2097152};
};
