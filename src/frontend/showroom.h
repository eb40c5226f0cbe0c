#pragma once

#include "frontend/menu_car_loader.h"
#include "race/scene_renderer.h"
#include "render/camera_node.h"
#include "world/track.h"

#include <cstdint>

// Where the car stands on the screen; the numbers are those of the scripts.
enum ShowroomPose
{
    POSE_LEFT,
    POSE_RIGHT,
    POSE_CARSHOP,
    POSE_AWARD,
};

// The car that menus show in front of their background. Another one comes while the background covers it.
class Showroom
{
public:
    Showroom();
    ~Showroom();

    // By its number; one without a model changes nothing.
    void LoadCar(int number, int skin);
    void LoadSkin(int skin);
    void HideCar();
    // Holds for the next car, or at once when there is none.
    void SetPose(ShowroomPose pose);

    void Update(uint32_t ms);
    void Render();

    // How much of the scene the background must cover, after it was drawn.
    float Cover() const;
    // A menu that shows a new car can wait for it.
    bool IsCarComing() const { return wanted_.number != 0 && (phase_ == COVERING || phase_ == LOADING); }

    bool turns = false;          // by itself, once a minute
    bool isTurnedByKeys = false; // Page Up and Page Down

private:
    enum Phase
    {
        EMPTY,
        SHOWN,
        COVERING,
        LOADING,    // nothing is seen but the background
        PLACED,     // nor yet
        UNCOVERING, // the new car
    };
    struct Wish
    {
        int number = 0; // 0: no car
        int skin = 0;
        bool operator==(const Wish&) const = default;
    };

    void Enter(Phase phase, int elapsedMs = 0);
    void CoverCar();
    void StartLoading();
    void PlaceCar();
    void PlaceCamera();
    void Turn(float seconds);

    Track place_; // its light alone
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
