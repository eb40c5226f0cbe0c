#pragma once

#include "app/car_state.h"
#include "camera/catmull_rom_spline.h"

#include <memory>
#include <optional>
#include <vector>

// The numbers by which a camera's file names its parts.

enum AnimationKind // what leads from key frame to key frame
{
    StaticAnimation = 1, // nothing: there is one
    CarPositionAnimation = 2,
    TimeAnimation = 3,
};

enum PositionKind
{
    KeyedPosition = 1,       // a place in the world
    BodyOffsetPosition = 2,  // beside the followed body
    FixedOffsetPosition = 3, // mounted on it, and turned with it
    FixedHeadPosition = 4,   // at the driver's head, which the car's motion moves
};

enum TargetKind
{
    NoTarget = -1,
    KeyedTarget = 1,
    BodyOffsetTarget = 2,
};

enum ZoomKind
{
    FovZoom = 1,
    VirtualDistanceZoom = 2, // shows the target about as large from any distance
};

enum class TrackerKind
{
    Plain = 1,
    Car = 2,
    Ragdoll = 3, // this one and the next ones are set by the camera manager alone
    Stunt = 4,
    Goal = 5,
};

struct CameraKeyFrame
{
    Vector3 carPosition{};        // where the car is by then
    float time = 0.0f;            // seconds until the next one
    Vector3 position{};           // in the world or along the followed body's axes
    Vector3 target{};             // in the world or along the target's axes
    float fov = 0.0f;             // degrees, from left to right
    float virtualDistance = 0.0f; // metres
};

// A part of the ground, as the corners of a polygon.
class CameraArea
{
public:
    CameraArea() = default;
    explicit CameraArea(std::vector<Vector2> corners); // x and z

    bool Contains(float x, float z) const;

private:
    std::vector<Vector2> corners_;
    Vector2 low_{99999.0f, 99999.0f}, high_{-99999.0f, -99999.0f};
};

// A camera as its file tells it. All that use it share it, so it does not change once it is used.
struct CameraDefinition
{
    // Makes the paths, once the key frames stand.
    void Finish();

    bool HasOwnOrientation() const { return position >= FixedOffsetPosition; }
    int Size() const { return static_cast<int>(frames.size()); }

    // Between key frames: what `value` gives for one.
    template <typename Value> auto Interpolate(CameraKey key, Value value) const
    {
        return CurveThrough(Size(), key, [&](int i) { return value(frames[i]); });
    }

    AnimationKind animation = StaticAnimation;
    PositionKind position = BodyOffsetPosition;
    TargetKind target = NoTarget;
    ZoomKind zoom = FovZoom;
    TrackerKind tracker = TrackerKind::Plain;
    std::vector<CameraKeyFrame> frames;
    CatmullRomSpline path;      // of a KeyedPosition
    CatmullRomSpline2D carPath; // of a CarPositionAnimation

    float nearClipping = 0.5f, farClipping = 1000.0f;
    // Seconds on the screen, for a camera of the track: the least while its area holds the car,
    // and the most.
    float minDisplayTime = 4.0f, maxDisplayTime = 9.0f;
    CarVisibility ownCar = CAR_SHOWN;
    std::optional<CameraArea> area;

    // Of a car's tracker. The second number is the share of its lag that is left after a second.
    Vector3 stiffness{0.25f, 0.25f, 0.0f};
    float minGround = 1.0f, clampGround = 0.3f;
};

// For tools: the camera becomes one of another kind that shows the same, while the bodies that it
// follows and looks at stand there.
void ConvertPosition(CameraDefinition& camera, PositionKind kind, const Matrix4& followed);
void ConvertTarget(CameraDefinition& camera, TargetKind kind, const Matrix4& followed, const Matrix4& target);
void ConvertZoom(CameraDefinition& camera, ZoomKind kind);
