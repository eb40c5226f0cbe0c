/*
 * Draws a textured box without a floor around the origin. The four walls and the lid share two
 * constant quads, modelled as front faces, and a table holds the axes that turn each into its
 * place. The constructor loads one texture per table row, and Draw combines the row's axes with
 * the rotation.
 */
#include "world/sky_box.h"

#include "core/units.h"
#include "render/surface.h"
#include "render/texture.h"
#include "render/texture_manager.h"

namespace
{
// Half the length of an edge. The far plane in Sky::Draw has to stay beyond the corners, at the
// square root of 3 times this.
constexpr float kSize = 20000.0f;
constexpr float kMargin = 1.0f / 512; // of each texture; avoids bleeding from the opposite edge

using Quad = std::array<SpriteVertex, 4>;

// The front face. Its lower edge is the horizon, or for the lid the mirror image of the upper edge.
constexpr Quad Face(float bottom, float marginAbove, float marginBelow)
{
    // The corners are in the order of a triangle strip: upper left, upper right, lower left, lower
    // right.
    constexpr float s = kSize, u0 = kMargin, u1 = 1 - kMargin;
    constexpr uint32_t white = 0xFFFFFFFF;
    return {{{-s, s, s, white, u0, marginAbove},
             {s, s, s, white, u1, marginAbove},
             {-s, bottom, s, white, u0, 1 - marginBelow},
             {s, bottom, s, white, u1, 1 - marginBelow}}};
}
constexpr Quad kSide = Face(0, 2 * kMargin, 0), kLid = Face(-kSize, kMargin, kMargin);

struct FaceLook
{
    const char* ending;
    Vector3 right, up, ahead; // the front face's axes after turning
    const Quad& quad;
};
// The rows belong to faces_ by index, so there must be as many. For the lid, a point (x, y, s) of
// the front face becomes (x, s, -y): its lower edge meets the front wall and its upper edge the
// back wall.
const FaceLook kFaces[] = {
    {"_r.tga", {0, 0, -1}, {0, 1, 0}, {1, 0, 0}, kSide},  {"_l.tga", {0, 0, 1}, {0, 1, 0}, {-1, 0, 0}, kSide},
    {"_u.tga", {1, 0, 0}, {0, 0, -1}, {0, 1, 0}, kLid},   {"_f.tga", {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, kSide},
    {"_b.tga", {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}, kSide},
};
} // namespace

SkyBox::SkyBox(const std::string& path)
{
    for (size_t i = 0; i < faces_.size(); ++i)
    {
        faces_[i].textures[0] =
            GetTextureManager()->GetTexture(TEXTURES_TRACK, path + kFaces[i].ending,
                                            TEXTURE_ONE_LEVEL | TEXTURE_32_BIT | TEXTURE_UNCOMPRESSED);
        faces_[i].flags =
            MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0 | MATERIAL_TWO_SIDED;
        faces_[i].UseShader(SHADER_PICTURE);
    }
}

void SkyBox::Draw(float rotation)
{
    RenderDevice& device = *GetRenderDevice();
    Matrix4 turn;
    MatrixRotationY(turn, -rotation * kDegree);
    for (size_t i = 0; i < faces_.size(); ++i)
    {
        const FaceLook& face = kFaces[i];
        Matrix4 world;
        world.SetRow(0, face.right);
        world.SetRow(1, face.up);
        world.SetRow(2, face.ahead);
        // The face is first turned into its place, then the whole box about the vertical axis.
        MatrixPostMultiply(world, turn);
        device.SetWorld(world);
        Surface quad;
        quad.material = &faces_[i];
        quad.format = kSpriteVertexFormat;
        quad.stride = sizeof(SpriteVertex);
        quad.primitive = PrimitiveType::TriangleStrip;
        quad.vertexCount = 4;
        quad.primitiveCount = 2;
        quad.vertexData = face.quad.data();
        device.BeginMaterial(quad.material);
        device.BeginPass(0);
        device.DrawSurface(&quad, 0);
        device.EndMaterial();
    }
}
