#include "camera/camera_components.h"

#include "camera/camera_context.h"
#include "camera/camera_settings.h"
#include "physics/rigid_body.h"

#include <algorithm>

void AnimationComponent::Update(float step)
{
    elapsed_ = restart_ ? 0.0f : elapsed_ + step;
    restart_ = false;
}

void AnimationComponent::Reset()
{
    restart_ = true;
    pathParameter_ = 0.0f;
}

CameraKey AnimationComponent::GetFrame(const CameraContext& context)
{
    switch (definition_->animation)
    {
    case CarPositionAnimation:
        pathParameter_ = definition_->carPath.NearestParameter(context.followed->Position(), pathParameter_);
        return definition_->carPath.KeyAt(pathParameter_);
    case TimeAnimation:
    {
        float begin = 0.0f;
        for (int i = 0; i < definition_->Size(); ++i)
        {
            const float time = definition_->frames[i].time;
            if (elapsed_ < begin + time)
                return {i, (elapsed_ - begin) / time};
            begin += time;
        }
        return {definition_->Size() - 1, definition_->frames.back().time > 0.0f ? 1.0f : 0.0f};
    }
    case StaticAnimation:
        break;
    }
    return {};
}

Vector3 PositionComponent::GetWorldPosition(const CameraContext& context)
{
    if (definition_->position == KeyedPosition)
        return definition_->path.Evaluate(FollowPath());
    return TransformPoint(GetLocalOffset(context), context.followed->pose);
}

Vector3 PositionComponent::GetLocalOffset(const CameraContext& context)
{
    const Vector3& offset = definition_->frames[key.index].position;
    switch (definition_->position)
    {
    case KeyedPosition:
        return TransformDirectionInverse(GetWorldPosition(context) - context.followed->Position(),
                                         context.followed->pose);
    case BodyOffsetPosition:
        return definition_->Interpolate(key, [](const CameraKeyFrame& frame) { return frame.position; });
    case FixedOffsetPosition:
        break;
    case FixedHeadPosition:
        return offset + context.head;
    }
    return offset;
}

Matrix4 PositionComponent::GetCameraMatrix(const CameraContext& context) const
{
    const Matrix4& body = context.followed->pose;
    Vector3 place = definition_->frames[key.index].position;
    Matrix4 matrix;
    if (definition_->position == FixedHeadPosition)
    {
        const FixedHeadSettings& head = context.settings->fixedHead;
        const Vector3& motion = context.headMotion;
        place += context.head - Vector3{head.locationScaleX * motion.x, head.locationScaleY * motion.y,
                                        head.locationScaleZ * motion.z};
        const Vector3 up = Normalized({head.directionOffsetX - head.directionScaleX * motion.x, 1.0f,
                                       head.directionOffsetZ - head.directionScaleZ * motion.z});
        const Vector3 right = Normalized(Cross(up, {0, 0, 1}));
        matrix.SetRow(0, right);
        matrix.SetRow(1, up);
        matrix.SetRow(2, Cross(right, up));
    }
    matrix.SetTranslation(place);
    MatrixMultiplyAffine(matrix, matrix, body);
    return matrix;
}

// The car leads the camera along its path, but may turn round, stop or be reset. The camera is pulled towards
// its ideal position and approaches it smoothly. Returns the path parameter.
float PositionComponent::FollowPath()
{
    constexpr float kPull = 30.0f, kMostSpeed = 150.0f;
    const CatmullRomSpline& path = definition_->path;
    const float parameter = path.FrameParameter(key), goal = path.ArcLengthAt(parameter);
    if (!continuous)
    {
        error_ = 0.0f;
        if (stepTime > 0.0f && distance_)
        {
            const float speed = (goal - *distance_) / stepTime;
            acceleration_ = speed_ ? (speed - *speed_) / stepTime : 0.0f;
            speed_ = speed;
        }
        distance_ = goal;
        return parameter;
    }
    if (stepTime <= 1e-7f)
        return parameter;
    if (!distance_)
    {
        distance_ = goal;
        return parameter;
    }
    if (!speed_)
    {
        acceleration_ = error_ = 0.0f;
        speed_ = (goal - *distance_) / stepTime;
        return parameter;
    }
    const float wanted = *speed_ + stepTime * acceleration_,
                speed = std::clamp(wanted, -kMostSpeed, kMostSpeed);
    *distance_ += stepTime * 0.5f * (*speed_ + speed);
    speed_ = speed;
    const float error = goal - *distance_;
    acceleration_ = speed == wanted ? kPull * error + kPull * (error - error_) / stepTime : 0.0f;
    error_ = error;
    return path.ParameterAtArcLength(*distance_);
}
