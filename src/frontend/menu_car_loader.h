#pragma once

#include "frontend/file_fetch.h"
#include "render/resources.h"
#include "vehicle/car_materials.h"

#include <array>
#include <memory>

class TrackLook;

// Fetches the cars that menus show while the menus move. The last two shapes and the last three skins stay,
// so that a look back costs no reading.
class MenuCarLoader
{
public:
    // Cars mirror that place, and stand in its light.
    explicit MenuCarLoader(const TrackLook& place) : place_(place) {}

    static bool HasCar(int number);
    // Menus have pictures of the same names as cars and places: nothing else is looked for in their folders.
    static void ForgetFolders();

    // A skin that the car lacks is its first one.
    void Load(int number, int skin);
    void Poll();
    bool IsReady() const { return !shapeFile_.IsReading() && !skinFile_.IsReading(); }
    // The car that was loaded last. The one before it stays as well.
    MeshNode& TakeModel();
    // Paints that car anew as soon as the skin is there.
    void LoadSkin(int skin);

private:
    struct Shape
    {
        int car;
        CarMaterials materials;
        Vector4 glass{0.5f, 0.5f, 0.5f, 0.75f}; // its tint, and how bright it is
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
    std::array<std::unique_ptr<Shape>, 2> shapes_; // the last used one first
    std::array<Skin, 3> skins_;                    // so are these
    int car_ = 0, skin_ = 0;                       // what was asked for
    FileFetch shapeFile_{524288}, skinFile_{2097152};
};
