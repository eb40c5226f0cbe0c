#pragma once

#include "frontend/menu_car_loader.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "world/track.h"

#include <cstdint>

// Where the car is on the screen, with the numbers that scripts use.
enum ShowroomPose
{
    POSE_LEFT,
    POSE_RIGHT,
    POSE_CARSHOP,
    POSE_AWARD,
};

// The car that menus show in front of their background. It is replaced while the background covers it.
class Showroom
{
public:
    Showroom();
    ~Showroom();

    // Takes the car's number; does nothing if it has no model.
    void LoadCar(int number, int skin);
    void LoadSkin(int skin);
    void HideCar();
    // Applies to the next car, or at once if there is none.
    void SetPose(ShowroomPose pose);

    void Update(uint32_t ms);
    void Render();

    // How opaque the background must be drawn over the scene.
    float Cover() const;
    // Lets menus wait for a new car.
    bool IsCarComing() const { return wanted_.number != 0 && (phase_ == COVERING || phase_ == LOADING); }

    bool turns = false;          // on its own, once a minute
    bool isTurnedByKeys = false; // with Page Up and Page Down

private:
    enum Phase
    {
        EMPTY,
        SHOWN,
        COVERING,
        LOADING,    // only the background is visible
        PLACED,     // likewise
        UNCOVERING, // reveals the new car
    };
    struct Wish
    {
        int number = 0; // 0 for no car
        int skin = 0;
        bool operator==(const Wish&) const = default;
    };

    void Enter(Phase phase, int elapsedMs = 0);
    void CoverCar();
    void StartLoading();
    void PlaceCar();
    void PlaceCamera();
    void Turn(float seconds);

    Track place_; // only for its light
    SceneRenderer renderer_;
    CameraNode camera_;
    MenuCarLoader loader_{place_};
    MeshNode* car_ = nullptr;
    Wish wanted_, loaded_;
    ShowroomPose pose_ = POSE_RIGHT, nextPose_ = POSE_RIGHT;
    Phase phase_ = EMPTY;
    int phaseMs_ = 0;
    float angle_ = 0.0f;
};
