#pragma once

#include "core/maths.h"
#include "render/render_device.h"

class ShaderConstants;

struct Viewport
{
    int x = 0, y = 0, width = 0, height = 0;
};

// The transformations from object space to the screen. Shaders get them before the next draw after a change.
class Transforms
{
public:
    void Reset();

    void SetWorldIdentity();
    void SetWorld(const Matrix4& world);
    void SetCamera(const Matrix4& camera);
    void SetProjection(const ProjectionRecord& record);

    // Can be nested. In between, positions are in pixels of the whole screen, and the viewport only clips.
    void Begin2D();
    void End2D();
    void SetViewport(const Viewport& viewport);
    bool Is2D() const { return nesting2D_ > 0; }

    void MarkChanged() { changed_ = true; }
    void Upload(ShaderConstants& constants);

    const Matrix4& World() const { return world_; }
    const Matrix4& View() const { return view_; }
    const Matrix4& Camera() const { return camera_; }
    const Matrix4& Projection() const { return projection_; }
    const ProjectionRecord& Record() const { return record_; }

private:
    Matrix4 PixelProjection() const;

    Matrix4 world_;
    Matrix4 camera_;
    Matrix4 view_;
    Matrix4 projection_;
    ProjectionRecord record_;
    Viewport viewport_;
    bool worldIsIdentity_ = true;
    bool changed_ = true;
    int nesting2D_ = 0;
};
