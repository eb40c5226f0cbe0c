#pragma once

#include "physics/box.h"
#include "render/model.h"
#include "render/skeletal_animation.h"
#include "vehicle/car_materials.h"
#include "vehicle/car_parts.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// One mesh out of several that can be fitted, like engines.
struct VariantNodeSet
{
    int selected = -1, shown = -1; // -1: none
    std::array<MeshNode*, 4> nodes{};

    MeshNode* Selected() const { return selected < 0 ? nullptr : nodes[selected]; }
    // In the current track's scene.
    void Show();
    void Hide();
};

// What meets other cars, relative to the centre of mass.
struct CarBoxes
{
    Box full;
    std::array<Box, 2> bottomAndTop;
};

// The shapes of one car, put together from its files: everything hangs on `root`, whose
// origin is the centre of mass. Wheels count front left, front right, rear right, rear left.
class CarModel
{
public:
    struct Request
    {
        CarMaterials::Look look;
        int tyreMesh = 1;
        float chassisMass = 0.0f; // kg, without the wheels: what dents are measured by
        Vector3 centerOfMass{};   // from the middle between the axles, on the ground
    };

    // The chassis has its mass already: blows count by it.
    void Load(const Request& request, RigidBody& chassis, CarParts& parts, CrashGroups& crashGroups);

    // Places with a name, relative to the centre of mass, as long as the car is being loaded.
    const SceneNode* FindDummy(std::string_view name) const;
    const SceneNode& RequireDummy(std::string_view name) const; // ends the program without it

    // Of the undamaged car. Inertia and areas follow from them.
    void SetBoxes(const CarBoxes& newCar);

    void ShowGhost(bool isGhost); // one sees through it

    SceneNode root;
    GroundLightRecord lightSample; // the light that the car stands in
    CarMaterials materials;
    Vector3 centreOfMass; // as the car's files have it

    MeshNode* body = nullptr;
    MeshNode* bodyShadow = nullptr;
    MeshNode* frame = nullptr;
    std::array<MeshNode*, 2> hoods{}; // the second one is for another engine
    MeshNode* steeringWheel = nullptr;
    MeshNode* driveShaft = nullptr;
    MeshNode* frontSuspension = nullptr;
    MeshNode* rearSuspension = nullptr;

    struct Wheel
    {
        Vector3 mount; // of its middle, when it is fully up
        VariantNodeSet tyre, tyreShadow;
        MeshNode* hub = nullptr;
        MeshNode* arm = nullptr;
        MeshNode* shock = nullptr;
        Vector4 armConstants{0, 0, 1, 0}, shockConstants{0, 0, 1, 1}; // their surfaces draw with them
    };
    std::array<Wheel, 4> wheels;
    Vector4 driveShaftConstants{0, 0, 1, 0};

    VariantNodeSet engine, coolingFan, nitro;
    std::vector<MeshNode*> attached;                 // hang on the root, like hubs and steering wheel
    Vector4 windowConstants{0.5f, 0.5f, 0.5f, 0.5f}; // the last one is how bright they are

    struct Exhaust
    {
        CarPart* part;
        Matrix4 outlet; // in the part's frame: smoke leaves along -z
        Matrix4 second;
    };
    std::vector<Exhaust> exhausts; // at most 6
    Vector3 engineFirePoint{0, 2, 0}, engineSmokePoint{0, 2, 0};

    CarBoxes boxes, newBoxes; // as far as the car reaches now, and did when it was new
    Vector3 chassisInertia;   // for 1 kg
    Vector3 projectedAreas;   // m², across the car's side, up and forward axes

    struct Wiper
    {
        MeshNode* node = nullptr;
        Vector3 pivot;
        std::shared_ptr<const SkeletalAnimation> animation;
    };
    std::array<Wiper, 2> wipers; // left, right

private:
    friend class CarAssembly;

    std::vector<std::unique_ptr<Model>> models_; // the body is the first
};
