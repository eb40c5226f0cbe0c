#include "camera/game_camera.h"

#include "app/race_status.h"
#include "camera/camera_manager.h"
#include "core/mersenne_twister.h"
#include "physics/rigid_body.h"

#include <algorithm>

namespace
{
bool IsStunt()
{
    return GetRaceStatus().rules == GR_STUNT;
}

// A camera mounted on the car would tumble along with a thrown driver, and only show sky or grass.
bool Suits(const CameraRig& rig, const CameraSubject& subject)
{
    return !subject.isDriverOut || !rig.GetDefinition().HasOwnOrientation();
}
} // namespace

CameraContext GameCamera::ContextOf(const CameraSubject& subject)
{
    return {subject,
            &node,
            followed_,
            followed_,
            cameras_.GetTrack(),
            &cameras_.settings,
            active,
            lookedBack_ != subject.looksBack};
}

void GameCamera::ClearDefinition()
{
    definition_ = nullptr;
    instance_.reset();
}

void GameCamera::SetPlayer(Player* newPlayer)
{
    if (newPlayer == player)
        return;
    player = newPlayer;
    ClearDefinition();
}

void GameCamera::Kick(float strength, const CameraSubject& subject)
{
    // Trackside cameras do not shake.
    if (instance_ && instance_->GetDefinition().position != KeyedPosition)
        instance_->Kick(strength, ContextOf(subject));
}

void GameCamera::SetDefinition(const CameraRig& rig, const CameraSubject& subject)
{
    if (&rig == definition_)
        return;
    definition_ = &rig;
    instance_.emplace(rig);
    instance_->RestartAnimation();
    instance_->Init(ContextOf(subject));
}

void GameCamera::Step(float step, const CameraSubject& subject)
{
    const CameraContext context = ContextOf(subject);
    if (instance_ && resets_ != subject.resets && followed_ == subject.car)
        instance_->Init(context);
    resets_ = subject.resets;
    lookedBack_ = subject.looksBack;
    if (instance_ && active)
        instance_->Update(step, context);
}

void PlayerCamera::SelectCamera(int index)
{
    const CameraSet* set = player ? cameras_.CarCameras(*player) : nullptr;
    index_ = set ? std::min(index, static_cast<int>(set->size()) - 1) : index;
}

void PlayerCamera::NextCamera()
{
    const CameraSet* set = player ? cameras_.CarCameras(*player) : nullptr;
    index_ = set && index_ + 1 < static_cast<int>(set->size()) ? index_ + 1 : 0;
}

void PlayerCamera::Update(float step, const CameraSubject& subject)
{
    const CameraSet* set = cameras_.CarCameras(*player);
    if (subject.isDriverOut && showsThrownDriver && !subject.isOut)
    {
        if (IsStunt() && subject.isThrowOver)
            SetDefinition(cameras_.GetGoalCamera(), subject);
        else
        {
            Follow(IsStunt() ? subject.driverHips : subject.driver);
            SetDefinition(IsStunt() ? cameras_.GetStuntCamera() : cameras_.GetRagdollCamera(), subject);
        }
    }
    else if (subject.isOnPodium)
    {
        Follow(subject.car);
        SetDefinition(cameras_.GetPodiumCamera(), subject);
    }
    else if (set)
    {
        Follow(subject.car);
        SetDefinition((*set)[std::min(index_, static_cast<int>(set->size()) - 1)], subject);
    }
    Step(step, subject);
}

void TrackCamera::Update(float step, const CameraSubject& subject)
{
    displayTime_ += step;
    Follow(subject.isDriverOut ? subject.driver : subject.car);
    if (subject.isDriverOut && !IsStunt())
        SetDefinition(cameras_.GetRagdollCamera(), subject);
    else
    {
        const CameraRig* shown = GetDefinition();
        if (!shown || !Suits(*shown, subject) || displayTime_ > shown->GetDefinition().maxDisplayTime)
            ChooseCamera(false, subject);
        else if (displayTime_ > shown->GetDefinition().minDisplayTime)
            ChooseCamera(true, subject);
    }
    Step(step, subject);
}

void TrackCamera::ChooseCamera(bool keepInArea, const CameraSubject& subject)
{
    const Vector3 place = followed_->Position();
    const auto sees = [&place](const CameraRig& rig)
    {
        const auto& area = rig.GetDefinition().area;
        return area && area->Contains(place.x, place.z);
    };
    if (keepInArea && definition_ && sees(*definition_))
        return;
    displayTime_ = 0.0f;
    for (const CameraRig& rig : cameras_.GetTrackCameras())
        if (&rig != definition_ && sees(rig))
            return SetDefinition(rig, subject);
    ChooseCarCamera(subject);
}

// If no trackside camera sees the car, one of its own takes over.
void TrackCamera::ChooseCarCamera(const CameraSubject& subject)
{
    constexpr int kTries = 10;
    const CameraSet* set = cameras_.CarCameras(*player);
    for (int i = 0; set && i < kTries; ++i)
    {
        const CameraRig& rig = (*set)[EffectsRandom().Draw() % set->size()];
        if (&rig != definition_ && Suits(rig, subject))
            return SetDefinition(rig, subject);
    }
}
