#include "render/projection.h"

Matrix4 BuildProjectionMatrix(const ProjectionRecord& r)
{
    Matrix4 m;
    const float width = r.right - r.left, height = r.top - r.bottom, depth = r.farPlane - r.nearPlane;
    if (r.orthographic)
    {
        m[0][0] = 2.0f / width;
        m[1][1] = 2.0f / height;
        m[2][2] = 1.0f / depth;
        m[3][0] = -(r.left + r.right) / width;
        m[3][1] = -(r.top + r.bottom) / height;
        m[3][2] = -r.nearPlane / depth;
        return m;
    }
    m[0][0] = 2.0f * r.nearPlane / width;
    m[1][1] = 2.0f * r.nearPlane / height;
    m[2][0] = -(r.left + r.right) / width;
    m[2][1] = -(r.top + r.bottom) / height;
    m[2][2] = r.farPlane / depth;
    m[2][3] = 1.0f;
    m[3][2] = -r.nearPlane * r.farPlane / depth;
    m[3][3] = 0.0f;
    return m;
}
