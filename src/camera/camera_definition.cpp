#include "camera/camera_definition.h"

#include <algorithm>

CameraArea::CameraArea(std::vector<Vector2> corners) : corners_(std::move(corners))
{
    for (const Vector2& corner : corners_)
    {
        low_ = {std::min(low_.x, corner.x), std::min(low_.y, corner.y)};
        high_ = {std::max(high_.x, corner.x), std::max(high_.y, corner.y)};
    }
}

// A ray to the left crosses an odd number of edges if the point is inside.
bool CameraArea::Contains(float x, float z) const
{
    if (x < low_.x || x > high_.x || z < low_.y || z > high_.y)
        return false;
    bool inside = false;
    for (size_t i = 0; i < corners_.size(); ++i)
    {
        const Vector2 &from = corners_[i], &to = corners_[(i + 1) % corners_.size()];
        if ((from.y <= z) == (to.y <= z))
            continue;
        if (from.x + (to.x - from.x) * (z - from.y) / (to.y - from.y) <= x)
            inside = !inside;
    }
    return inside;
}

void CameraDefinition::Finish()
{
    const auto points = [this](Vector3 CameraKeyFrame::*member)
    {
        std::vector<Vector3> result;
        for (const CameraKeyFrame& frame : frames)
            result.push_back(frame.*member);
        return result;
    };
    if (position == KeyedPosition)
        path = CatmullRomSpline(points(&CameraKeyFrame::position));
    if (animation == CarPositionAnimation)
        carPath = CatmullRomSpline2D(points(&CameraKeyFrame::carPosition));
}

void ConvertPosition(CameraDefinition& camera, PositionKind kind, const Matrix4& followed)
{
    Matrix4 toBody;
    MatrixInverseAffine(followed, toBody);
    const bool wasKeyed = camera.position == KeyedPosition, isKeyed = kind == KeyedPosition;
    for (CameraKeyFrame& frame : camera.frames)
        if (wasKeyed != isKeyed)
            frame.position = TransformPoint(frame.position, isKeyed ? followed : toBody);
    camera.position = kind;
    camera.Finish();
}

void ConvertTarget(CameraDefinition& camera, TargetKind kind, const Matrix4& followed, const Matrix4& target)
{
    constexpr float kAhead = 10.0f; // m to the point a mounted camera looks at
    Matrix4 toBody;
    MatrixInverseAffine(target, toBody);
    for (CameraKeyFrame& frame : camera.frames)
    {
        if (camera.target == NoTarget)
            frame.target = TransformPoint(frame.position + Vector3{0, 0, kAhead}, followed);
        else if (camera.target == BodyOffsetTarget)
            frame.target = TransformPoint(frame.target, target);
        if (kind == BodyOffsetTarget)
            frame.target = TransformPoint(frame.target, toBody);
    }
    camera.target = kind;
}

void ConvertZoom(CameraDefinition& camera, ZoomKind kind)
{
    for (CameraKeyFrame& frame : camera.frames)
        if (camera.zoom == FovZoom)
            frame.virtualDistance = 10.0f;
    camera.zoom = kind;
}
