#include "camera/camera_manager.h"

#include "core/use_counted.h"

#include <algorithm>

namespace
{
UseCounted<CameraManager> cameraManager;
}

void AcquireCameraManager()
{
    cameraManager.Acquire();
}

void ReleaseCameraManager()
{
    cameraManager.Release();
}

CameraManager* GetCameraManager()
{
    return cameraManager.Get();
}

void CameraEntry::SetPlayer(Player* player)
{
    if (player == GetPlayer())
        return;
    playerCamera.SetPlayer(player);
    trackCamera.SetPlayer(player);
    Active().node.ResetViewHistory();
}

void CameraEntry::ShowTrackCamera(bool fromTrack)
{
    if (fromTrack != showsTrack_)
        (fromTrack ? trackCamera.node : playerCamera.node).ResetViewHistory();
    showsTrack_ = fromTrack;
    playerCamera.active = !fromTrack;
    trackCamera.active = fromTrack;
}

void CameraEntry::Reset()
{
    playerCamera.SetDefinition(nullptr);
    trackCamera.SetDefinition(nullptr);
}

void CameraManager::CreatePlayerCameras(int count)
{
    entries_.clear();
    for (int i = 0; i < count; ++i)
        entries_.emplace_back(*this).ShowTrackCamera(false);
}

CameraEntry* CameraManager::FindEntry(const Player& player)
{
    const auto entry = std::ranges::find(entries_, &player, &CameraEntry::GetPlayer);
    return entry == entries_.end() ? nullptr : &*entry;
}

GameCamera* CameraManager::GetActiveCamera(int view)
{
    return view < GetNumViews() ? &entries_[view].Active() : nullptr;
}

const CameraSet* CameraManager::CarCameras(const Player& player) const
{
    const auto set = carCameras_.find(&player);
    return set == carCameras_.end() ? nullptr : &set->second;
}
