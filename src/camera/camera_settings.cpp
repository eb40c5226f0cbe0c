#include "camera/camera_settings.h"

namespace
{
const MappedProperty kCarTrackerRows[] = {
    Mapped("vertical velocity scalar", &CarTrackerSettings::velocityScale),
    Mapped("vertical velocity min", &CarTrackerSettings::velocityMin),
    Mapped("vertical velocity max", &CarTrackerSettings::velocityMax),
    Mapped("spring coef", &CarTrackerSettings::springPull),
    Mapped("spring damp", &CarTrackerSettings::springDamping),
    Mapped("rotate factor", &CarTrackerSettings::rotateFactor),
    kMappedEnd,
};
const MappedProperty kDamageShakeRows[] = {
    Mapped("min input", &DamageShakeSettings::minInput),
    Mapped("max input", &DamageShakeSettings::maxInput),
    Mapped("scale input", &DamageShakeSettings::inputScale),
    Mapped("spring coef", &DamageShakeSettings::springPull),
    Mapped("spring damp", &DamageShakeSettings::springDamping),
    Mapped("roll factor", &DamageShakeSettings::rollFactor),
    Mapped("vertical factor", &DamageShakeSettings::verticalFactor),
    kMappedEnd,
};
const MappedProperty kFixedHeadRows[] = {
    Mapped("Location Scale X", &FixedHeadSettings::locationScaleX),
    Mapped("Location Scale Y", &FixedHeadSettings::locationScaleY),
    Mapped("Location Scale Z", &FixedHeadSettings::locationScaleZ),
    Mapped("Direction Scale X", &FixedHeadSettings::directionScaleX),
    Mapped("Direction Scale Z", &FixedHeadSettings::directionScaleZ),
    Mapped("Direction Offset X", &FixedHeadSettings::directionOffsetX),
    Mapped("Direction Offset Z", &FixedHeadSettings::directionOffsetZ),
    kMappedEnd,
};
const MappedProperty kStuntRows[] = {
    Mapped("camera distance", &StuntCameraSettings::distance),
    Mapped("min tilt height", &StuntCameraSettings::minTiltHeight),
    Mapped("max tilt height", &StuntCameraSettings::maxTiltHeight),
    Mapped("max tilt angle", &StuntCameraSettings::maxTiltAngle),
    kMappedEnd,
};
const MappedProperty kBasketballRows[] = {
    Mapped("heightOffset", &GoalBasketballSettings::heightOffset),
    Mapped("fovScale", &GoalBasketballSettings::fovScale),
    kMappedEnd,
};
const MappedProperty kGoalTargetRows[] = {
    Mapped("curling", &GoalTargetSettings::curling),     Mapped("darts", &GoalTargetSettings::darts),
    Mapped("stumpjack", &GoalTargetSettings::stumpjack), Mapped("highJump", &GoalTargetSettings::highJump),
    Mapped("fieldGoal", &GoalTargetSettings::fieldGoal), Mapped("bowling", &GoalTargetSettings::bowling),
    Mapped("soccer", &GoalTargetSettings::soccer),       kMappedEnd,
};
const MappedProperty kGoalLocationRows[] = {
    Mapped("curling", &GoalLocationSettings::curling),
    Mapped("darts", &GoalLocationSettings::darts),
    Mapped("stumpjack", &GoalLocationSettings::stumpjack),
    Mapped("highJump", &GoalLocationSettings::highJump),
    Mapped("fieldGoal", &GoalLocationSettings::fieldGoal),
    Mapped("bowling", &GoalLocationSettings::bowling),
    Mapped("soccer0", &GoalLocationSettings::soccer0),
    Mapped("soccer1", &GoalLocationSettings::soccer1),
    Mapped("soccer2", &GoalLocationSettings::soccer2),
    Mapped("soccer3", &GoalLocationSettings::soccer3),
    kMappedEnd,
};
} // namespace

CameraSettingsTables::CameraSettingsTables(CameraSettings& settings)
    : carTracker_("Data.Camera.CarCameraTracker", kCarTrackerRows, &settings.carTracker),
      damageShake_("Data.Camera.CameraDamageShake", kDamageShakeRows, &settings.damageShake),
      fixedHead_("Data.Camera.FixedHead", kFixedHeadRows, &settings.fixedHead),
      stunt_("Data.Camera.StuntCameraTracker", kStuntRows, &settings.stunt),
      basketball_("Data.Camera.GoalCameraBasketball", kBasketballRows, &settings.basketball),
      goalTargets_("Data.Camera.GoalCameraTargets", kGoalTargetRows, &settings.goalTargets),
      goalLocations_("Data.Camera.GoalCameraLocations", kGoalLocationRows, &settings.goalLocations)
{
}
