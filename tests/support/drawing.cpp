#include "support/drawing.h"

#include "core/file.h"
#include "render/image.h"
#include "render/texture.h"

#include <cstring>

TextureRef PlainTexture(KDX9Device& device, uint32_t argb)
{
    Image image(1, 1, FORMAT_A8R8G8B8);
    std::memcpy(image.pixels.data(), &argb, sizeof argb);
    return device.CreateTextureFromImage(nullptr, image, TEXTURE_ONE_LEVEL | TEXTURE_32_BIT);
}

void Fill(KDX9Device& device, Material& material, uint32_t vertexColour, float depth, bool turned,
          uint32_t drawWord)
{
    const float left = turned ? 1.0f : -1.0f;
    const SpriteVertex corners[] = {{left, 1, depth, vertexColour, 0, 0},
                                    {-left, 1, depth, vertexColour, 1, 0},
                                    {left, -1, depth, vertexColour, 0, 1},
                                    {-left, -1, depth, vertexColour, 1, 1}};
    Surface surface;
    surface.format = kSpriteVertexFormat;
    surface.stride = sizeof(SpriteVertex);
    surface.primitive = PrimitiveType::TriangleStrip;
    surface.vertexCount = 4;
    surface.primitiveCount = 2;
    surface.vertexData = corners;

    device.SetProjection({-1, 1, -1, 1, 0, 1, true});
    device.SetCamera(Matrix4());
    device.SetWorldIdentity();
    const int passes = device.BeginMaterial(&material);
    for (int pass = 0; pass < passes; ++pass)
    {
        device.BeginPass(pass);
        device.DrawSurface(&surface, drawWord);
    }
    device.EndMaterial();
}

std::string WriteEffect(const std::string& name, const std::string& declarations,
                        const std::string& vertexValue, const std::string& pixelColour)
{
    const std::string text = declarations + R"(
string inputStreamFormat = "PosColorTex1";
struct Vertex { float4 position : POSITION; float4 v : TEXCOORD0; };
Vertex Transform(float3 position : POSITION, float4 colour : COLOR0, float2 uv : TEXCOORD0)
{
    Vertex result;
    result.position = float4(position, 1.0);
    result.v = )" + vertexValue +
                             R"(;
    return result;
}
float4 Shade(float4 v : TEXCOORD0) : COLOR { return )" +
                             pixelColour + R"(; }
technique Main { pass Only { VertexShader = compile vs_2_0 Transform(); PixelShader = compile ps_2_0 Shade(); } }
)";
    EXPECT_TRUE(KCORE::WriteWholeFile(name, std::as_bytes(std::span(text))));
    return name;
}
