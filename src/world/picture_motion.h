#pragma once

#include "core/maths.h"

#include <span>
#include <vector>

class CameraNode;
class MeshNode;
class TrackScene;

// The game goes by steps of 10 ms, and a picture is due at any time. Shown as the last step left
// them, things would move by one step in some pictures and by two in others, and the road would
// stutter. So cars, drivers, loose parts, props and cameras are drawn where they are at the
// picture's own time, between their last two places. It is for the drawing alone: afterwards all
// stands where it was.
class PictureMotion
{
public:
    // A picture is up to a step late, so that both places are known.
    static int MsLate(int timeMs) { return kStepMs - timeMs % kStepMs; }

    // Once for each picture, when all nodes are up to date. `timeMs` is the picture's own time: up to
    // 9 ms of it belong to the coming step.
    void Begin(TrackScene& scene, std::span<CameraNode* const> cameras, int timeMs);
    void End();

private:
    static constexpr int kStepMs = 10;

    struct Camera
    {
        CameraNode* node = nullptr;
        Matrix4 place; // in the last picture
        int cuts = 0;
    };
    struct Shown
    {
        MeshNode* node;
        Matrix4 place;        // where it really is
        const Matrix4* bones; // and the driver's limbs
        size_t firstBone;
    };

    void Show(MeshNode& node, const Matrix4& from, float share);

    int lastStep_ = 0; // that the last picture knew

    std::vector<Camera> cameras_;
    std::vector<Shown> shown_;
    std::vector<Matrix4> bones_;
};
