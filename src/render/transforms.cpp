#include "render/transforms.h"

#include "render/shader_constants.h"

namespace
{
// Visible depth range of 2D vertices.
constexpr float kNear2D = 0.5f;
constexpr float kFar2D = 10.0f;

Matrix4 Zero()
{
    Matrix4 m;
    for (int i = 0; i < 4; ++i)
        m[i][i] = 0.0f;
    return m;
}

// For a matrix with only rotation and translation.
Matrix4 InverseRigid(const Matrix4& m)
{
    Matrix4 inverse;
    for (int r = 0; r < 3; ++r)
        for (int c = 0; c < 3; ++c)
            inverse[r][c] = m[c][r];
    inverse.SetTranslation(-TransformDirectionInverse(m.Translation(), m));
    return inverse;
}
} // namespace

void Transforms::Reset()
{
    *this = Transforms();
    record_ = {};
    projection_ = BuildProjectionMatrix(record_);
}

void Transforms::SetWorldIdentity()
{
    if (worldIsIdentity_)
        return;
    world_ = Matrix4();
    worldIsIdentity_ = true;
    changed_ = true;
}

void Transforms::SetWorld(const Matrix4& world)
{
    world_ = world;
    worldIsIdentity_ = false;
    changed_ = true;
}

void Transforms::SetCamera(const Matrix4& camera)
{
    camera_ = camera;
    view_ = InverseRigid(camera);
    changed_ = true;
}

void Transforms::SetProjection(const ProjectionRecord& record)
{
    record_ = record;
    projection_ = BuildProjectionMatrix(record);
    changed_ = true;
}

void Transforms::Begin2D()
{
    if (nesting2D_++ == 0)
        changed_ = true;
}

void Transforms::End2D()
{
    if (nesting2D_ > 0 && --nesting2D_ == 0)
        changed_ = true;
}

void Transforms::SetViewport(const Viewport& viewport)
{
    viewport_ = viewport;
    if (Is2D())
        changed_ = true;
}

// Maps x, y to that pixel of the screen, even if the viewport covers only a part of it.
Matrix4 Transforms::PixelProjection() const
{
    Matrix4 m = Zero();
    const float width = viewport_.width, height = viewport_.height;
    m[0][0] = 2.0f / width;
    m[1][1] = -2.0f / height;
    m[2][2] = 1.0f / (kFar2D - kNear2D);
    m[3][0] = -1.0f - 2.0f * viewport_.x / width;
    m[3][1] = 1.0f + 2.0f * viewport_.y / height;
    m[3][2] = -kNear2D / (kFar2D - kNear2D);
    m[3][3] = 1.0f;
    return m;
}

void Transforms::Upload(ShaderConstants& constants)
{
    if (!changed_)
        return;
    changed_ = false;
    if (Is2D())
    {
        constants.vertex.SetMatrix(0, PixelProjection());
        constants.vertex.SetMatrix(4, Matrix4());
        return;
    }
    Matrix4 all;
    MatrixMultiply(all, world_, view_);
    MatrixPostMultiply(all, projection_);
    constants.vertex.SetMatrix(0, all);
    constants.vertex.SetMatrix(4, world_);
    const Vector3 position = camera_.Row(3), forward = camera_.Row(2);
    const Vector4 camera[] = {{position.x, position.y, position.z, 0.0f},
                              {forward.x, forward.y, forward.z, 0.0f}};
    constants.vertex.Set(8, camera);
}
