#pragma once

#include "physics/box.h"
#include "render/model.h"
#include "vehicle/car_materials.h"
#include "vehicle/car_parts.h"

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <vector>

class LoadingScreen;

// One mesh out of several that can be fitted, like engines.
struct VariantNodeSet
{
    int selected = -1, shown = -1; // -1: none
    std::array<MeshNode*, 4> nodes{};

    MeshNode* Selected() const { return selected < 0 ? nullptr : nodes[selected]; }
    void Show(); // puts the selected one into the track's scene
    void Hide();
};

// What meets the ground and other cars, relative to the centre of mass.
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
        float chassisMass = 0.0f; // kg, without wheels: what dents are measured by
        Vector3 centerOfMass;     // from the middle between the axles, on the ground
    };

    // The chassis has its mass already. With the loading screen, if there is one, it says how
    // far it is.
    void Load(const Request& request, RigidBody& chassis, CarParts& parts, CrashGroups& crashGroups);

    SceneNode* FindDummy(std::string_view name);
    SceneNode& RequireDummy(std::string_view name); // ends the program without it

    SceneNode root;
    GroundLightRecord lightSample; // the light that the car stands in
    CarMaterials materials;
    Vector3 centreOfMass; // of the car as its files have it
    MeshNode* body = nullptr;
    MeshNode* bodyShadow = nullptr;
    MeshNode* frame = nullptr;
    MeshNode* dash = nullptr;
    MeshNode* steeringWheel = nullptr;
    MeshNode* driveShaft = nullptr;
    MeshNode* frontSuspension = nullptr;
    MeshNode* rearSuspension = nullptr;
    Vector4 driveShaftConstants{0, 0, 1, 1};

    struct Wheel
    {
        Vector3 mount; // with the wheel fully up
        VariantNodeSet tyre, tyreShadow;
        MeshNode* hub = nullptr;
        MeshNode* arm = nullptr;
        MeshNode* shock = nullptr;
        Vector4 armConstants{0, 0, 1, 1}, shockConstants{0, 0, 1, 1};
    };
    std::array<Wheel, 4> wheels;

    VariantNodeSet engine, coolingFan, nitro;
    std::vector<MeshNode*> attached; // hang on the root: dash, hubs, shaft, springs, steering wheel
    std::vector<Surface*> windowSurfaces;
    Vector4 windowConstants{0.5f, 0.5f, 0.5f, 0.5f}; // the last one is how bright they are

    struct Exhaust
    {
        CarPart* part;
        Matrix4 outlet; // in the part's frame: smoke leaves along -z
        Matrix4 second;
    };
    std::vector<Exhaust> exhausts; // at most 6
    Vector3 engineFirePoint{0, 2, 0}, engineSmokePoint{0, 2, 0};

    CarBoxes boxes;
    Vector3 chassisInertia; // for 1 kg
    Vector3 projectedAreas; // m², across the car's side, up and forward axes

    struct Wiper
    {
        MeshNode* node = nullptr;
        Vector3 pivot;
        std::shared_ptr<const class SkeletalAnimation> animation;
    };
    std::array<Wiper, 2> wipers; // left, right

private:
    friend class CarAssembly;

    Model& AddModel(const std::string& path);

    std::vector<std::unique_ptr<Model>> models_;
};
