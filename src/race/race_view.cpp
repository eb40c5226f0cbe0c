#include "race/race_view.h"

#include "camera/game_camera.h"
#include "render/render_device.h"
#include "vehicle/player.h"

namespace
{
CarVisibility VisibilityOfOwnCar(const GameCamera& camera, const CameraRig* rig)
{
    if (!rig || !camera.player || camera.player->isDriverOut)
        return CAR_SHOWN;
    return camera.player->controls.looksBack && !rig->speedZoom ? CAR_AROUND_CAMERA : rig->ownCar;
}
} // namespace

RaceView WholeScreen(CameraNode& camera)
{
    const RenderDevice& device = *GetRenderDevice();
    return {.width = device.screenWidth, .height = device.screenHeight, .camera = &camera};
}

void LookThrough(RaceView& view, GameCamera& camera, float zoom)
{
    const CameraRig* rig = camera.GetDefinition();
    view.camera = &camera.node;
    view.zoom = rig && !rig->speedZoom ? 1.0f : zoom;
    view.ownCar = VisibilityOfOwnCar(camera, rig);
}
