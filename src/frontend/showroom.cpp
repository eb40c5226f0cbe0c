#include "frontend/showroom.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "core/input_manager.h"
#include "core/keyboard_controller.h"
#include "platform/virtual_keys.h"
#include "render/render_device.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr int kCoverMs = 300;  // the same to uncover it
constexpr int kChangeMs = 200; // minimum time to load, and the new car's time in place before it is uncovered
constexpr float kLens = 1.3508849f;                                   // vertical field of view, in radians
constexpr float kTurnSpeed = 0.10471976f, kKeyTurnSpeed = 0.5235988f; // rad/s

// The camera is above the origin and the car straight ahead; looking past the car moves it to one side of the
// screen.
struct Pose
{
    float yaw;
    float carDistance, eyeHeight;
    Vector3 lookBeside;  // relative to the car
    float narrow = 1.0f; // scales that offset on 4:3, where the menu's rows cover more of the screen
    // Moves the camera this many times further away, with a longer lens that keeps the car's size. From close
    // up, the near end of a turning car would reach beyond the edge of the screen.
    float stepBack = 1.0f;
};
constexpr Pose kPoses[] = {
    {3.591355f, 3.93741f, 1.265891f, {1.260001f, 0.395137f, 0}},
    {-2.54f, 7.51f, 2.212f, {-2.54f, -1.057f, 0}},
    {-2.412032f, 5.0f, 1.8349448f, {-1.28f, 0, 0}, 1.35f, 2.5f},
    {-2.54f, 5.0f, 2.212f, {0, 0, 0}},
};
} // namespace

Showroom::Showroom()
    : place_({"data/Tracks/Forest/", "data/Tracks/Forest/Forest1/", "data/Tracks/Forest/Forest1/A/"})
{
    constexpr int kWeather = 1;
    place_.LoadLook({"Menu", "Menu1", "A"}, kWeather, nullptr, 0.0f);
    MenuCarLoader::ForgetFolders();
    renderer_.CreateViews(1);
    renderer_.CopyEnvironment(place_);
    camera_.nearDistance = 0.1f;
    camera_.farDistance = 20.0f;
}

Showroom::~Showroom()
{
    if (car_)
        place_.scene.RemoveObject(*car_);
}

void Showroom::Enter(Phase phase, int elapsedMs)
{
    phase_ = phase;
    phaseMs_ = elapsedMs;
}

void Showroom::LoadCar(int number, int skin)
{
    if (!MenuCarLoader::HasCar(number))
        return;
    const bool isThere = phase_ == SHOWN || phase_ == UNCOVERING;
    wanted_ = {number, skin};
    // When two menus show the same car, it must not blink.
    if (isThere && wanted_ == loaded_ && nextPose_ == pose_)
        Post(EVENT_MENU_MENUCAR_LOADED);
    else if (isThere)
        CoverCar();
    else if (phase_ != COVERING)
        StartLoading();
}

void Showroom::HideCar()
{
    wanted_ = {};
    if (phase_ == SHOWN || phase_ == UNCOVERING)
        CoverCar();
    else if (phase_ != COVERING)
        Enter(EMPTY);
}

// If it is being uncovered, this starts from there.
void Showroom::CoverCar()
{
    Enter(COVERING, phase_ == UNCOVERING ? kCoverMs - phaseMs_ : 0);
}

void Showroom::LoadSkin(int skin)
{
    if (skin == loaded_.skin || (phase_ != SHOWN && phase_ != UNCOVERING))
        return;
    wanted_.skin = loaded_.skin = skin;
    loader_.LoadSkin(skin);
}

void Showroom::SetPose(ShowroomPose pose)
{
    nextPose_ = pose;
    if (phase_ == EMPTY)
        pose_ = pose;
}

void Showroom::StartLoading()
{
    loaded_ = wanted_;
    loader_.Load(loaded_.number, loaded_.skin);
    Enter(LOADING);
}

void Showroom::PlaceCar()
{
    if (car_)
        place_.scene.RemoveObject(*car_);
    car_ = &loader_.TakeModel();
    pose_ = nextPose_;
    angle_ = 0.0f;
    Turn(0.0f);
    place_.scene.Insert(*car_);
    Enter(PLACED);
    Post(EVENT_MENU_MENUCAR_LOADED);
}

void Showroom::Update(uint32_t ms)
{
    loader_.Poll();
    phaseMs_ += static_cast<int>(ms);
    if (phase_ == COVERING && phaseMs_ >= kCoverMs)
        wanted_.number != 0 ? StartLoading() : Enter(EMPTY);
    else if (phase_ == LOADING && phaseMs_ >= kChangeMs && loader_.IsReady())
        PlaceCar();
    else if (phase_ == PLACED && phaseMs_ >= kChangeMs)
        Enter(UNCOVERING);
    else if (phase_ == UNCOVERING && phaseMs_ >= kCoverMs)
        Enter(SHOWN);
    if (car_)
        Turn(static_cast<float>(ms) * 0.001f);
}

float Showroom::Cover() const
{
    const float share = std::min(static_cast<float>(phaseMs_) / kCoverMs, 1.0f);
    return phase_ == COVERING ? share : phase_ == UNCOVERING ? 1.0f - share : 0.0f;
}

void Showroom::Turn(float seconds)
{
    if (turns)
        angle_ += seconds * kTurnSpeed;
    if (isTurnedByKeys)
    {
        const KeyboardController& keys = GetInputManager()->GetKeyboard();
        angle_ += seconds * kKeyTurnSpeed *
                  static_cast<float>(keys.IsKeyDown(platform::KEY_PAGE_DOWN) -
                                     keys.IsKeyDown(platform::KEY_PAGE_UP));
    }
    angle_ = std::fmod(angle_, 2.0f * std::numbers::pi_v<float>);
    const Pose& pose = kPoses[pose_];
    MatrixRotationY(car_->local, pose.yaw + angle_);
    car_->local.SetTranslation({0, 0, pose.carDistance});
    car_->UpdateWorldMatrices();
    car_->MarkMoved();
}

void Showroom::PlaceCamera()
{
    constexpr float kNarrow = 1.5f;
    float width, height;
    GetRenderDevice()->GetAspect(width, height);
    const Pose& pose = kPoses[pose_];
    const Vector3 car{0, 0, pose.carDistance};
    Vector3 target = car + pose.lookBeside;
    if (width / height < kNarrow)
        target.x *= pose.narrow;
    const Vector3 eye = car + (Vector3{0, pose.eyeHeight, 0} - car) * pose.stepBack,
                  ahead = Normalized(target - eye);
    const Vector3 right = Normalized(Cross({0, 1, 0}, ahead));
    camera_.local.SetRow(0, right);
    camera_.local.SetRow(1, Cross(ahead, right));
    camera_.local.SetRow(2, ahead);
    camera_.local.SetTranslation(eye);
    camera_.UpdateWorldMatrices();
    camera_.fieldOfView = 2.0f * std::atan(std::tan(kLens / 2.0f) / pose.stepBack * width / height);
}

void Showroom::Render()
{
    if (phase_ != SHOWN && phase_ != COVERING && phase_ != UNCOVERING)
        return;
    PlaceCamera();
    place_.scene.FlushPendingUpdates();
    renderer_.RenderSingleView(camera_);
}
