#include "platform/gl_texture.h"
#include "render/image.h"
#include "render/kdx9_device.h"
#include "render/material.h"
#include "render/texture.h"
#include "support/row.h"

#include <epoxy/gl.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>

// What drawing costs the processor, beside the same OpenGL calls made by hand.

namespace
{
constexpr int kSize = 64; // of the target: too small for the filling to count

const SpriteVertex kTriangle[] = {
    {0, 0, 1, 0xFFFFFFFF, 0, 0}, {2, 0, 1, 0xFFFFFFFF, 1, 0}, {0, 2, 1, 0xFFFFFFFF, 0, 1}};

std::unique_ptr<KDX9Device> OpenDevice()
{
    // The effects are read by the game's own names.
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(CONTENT_FOLDER);
    auto device = std::make_unique<KDX9Device>();
    DisplayMode mode;
    mode.width = mode.height = kSize;
    if (!device->Open("bench", mode, 0, 0, DEVICE_OFF_SCREEN | DEVICE_WINDOWED | DEVICE_PIXEL_CONSTANTS))
        std::abort();
    device->LoadShaderList("data/shader/shaderlib_pro.ini", "data/shader/");
    device->BeginScene(0);
    std::filesystem::current_path(before);
    return device;
}

// The least that draws: a program with one uniform colour, a buffer and a layout.
class BareOpenGl
{
public:
    BareOpenGl()
    {
        program_ = glCreateProgram();
        Attach(GL_VERTEX_SHADER,
               "#version 450\nlayout(location=0) in vec3 p; layout(location=1) in vec4 c;"
               "layout(location=2) in vec2 t; out vec4 colour; out vec2 uv; uniform vec4 tint;"
               "void main() { gl_Position = vec4(p.xy / 32.0 - 1.0, p.z, 1.0); colour = c * tint; uv = t; }");
        Attach(GL_FRAGMENT_SHADER, "#version 450\nin vec4 colour; in vec2 uv; out vec4 result;"
                                   "layout(binding=0) uniform sampler2D picture;"
                                   "void main() { result = texture(picture, uv) * colour; }");
        glLinkProgram(program_);
        tint_ = glGetUniformLocation(program_, "tint");
        glCreateBuffers(1, &buffer_);
        glNamedBufferData(buffer_, 1 << 20, nullptr, GL_STREAM_DRAW);
        glNamedBufferSubData(buffer_, 0, sizeof kTriangle, kTriangle);
        glCreateVertexArrays(1, &layout_);
        glVertexArrayVertexBuffer(layout_, 0, buffer_, 0, sizeof(SpriteVertex));
        for (int i = 0; i < 3; ++i)
        {
            glEnableVertexArrayAttrib(layout_, i);
            glVertexArrayAttribBinding(layout_, i, 0);
        }
        glVertexArrayAttribFormat(layout_, 0, 3, GL_FLOAT, GL_FALSE, 0);
        glVertexArrayAttribFormat(layout_, 1, GL_BGRA, GL_UNSIGNED_BYTE, GL_TRUE, 12);
        glVertexArrayAttribFormat(layout_, 2, 2, GL_FLOAT, GL_FALSE, 16);
    }

    // The device remembers what it bound, so that is put back.
    template <typename Draws> void Run(Draws draws)
    {
        GLint program = 0, layout = 0, texture = 0;
        glGetIntegerv(GL_CURRENT_PROGRAM, &program);
        glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &layout);
        glGetIntegerv(GL_TEXTURE_BINDING_2D, &texture);
        glUseProgram(program_);
        glBindVertexArray(layout_);
        draws();
        glUseProgram(program);
        glBindVertexArray(layout);
        glBindTextureUnit(0, texture);
    }

    void Tint(float red) { glUniform4f(tint_, red, 1, 1, 1); }
    unsigned Buffer() const { return buffer_; }

private:
    void Attach(GLenum stage, const char* text)
    {
        const unsigned shader = glCreateShader(stage);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program_, shader);
    }

    unsigned program_, buffer_ = 0, layout_ = 0;
    int tint_;
};

const BenchRegistration
    drawCall({"draw-call", []
              {
                  constexpr int kDraws = 1000;
                  std::shared_ptr<KDX9Device> device = OpenDevice();
                  auto bare = std::make_shared<BareOpenGl>();
                  auto material = std::make_shared<Material>();
                  material->shader = device->GetShader(19); // its constant is the surface's colour
                  auto surface = std::make_shared<Surface>();
                  surface->stride = sizeof(SpriteVertex);
                  surface->vertexBuffer =
                      device->CreateVertexBuffer(kSpriteVertexFormat, surface->stride, 3, 0, POOL_MANAGED);
                  std::memcpy(surface->vertexBuffer->LockRange(0, 0), kTriangle, sizeof kTriangle);
                  surface->vertexBuffer->Unlock();
                  surface->vertexCount = 3;
                  surface->primitiveCount = 1;
    device->Begin2D(); // so that both fill the same pixels
                  return BenchRow::Sides{[=]
                                         {
                                             device->BeginMaterial(material.get());
                                             device->BeginPass(0);
                                             for (int i = 0; i < kDraws; ++i)
                                                 device->DrawSurface(surface.get(), 0xFF000000 | i);
                                             device->EndMaterial();
                                             glFinish();
                                         },
                                         [=]
                                         {
                                             bare->Run(
                                                 [&]
                                                 {
                                                     for (int i = 0; i < kDraws; ++i)
                                                     {
                                                         bare->Tint(i / 1000.0f);
                                                         glDrawArrays(GL_TRIANGLES, 0, 3);
                                                     }
                                                 });
                                             glFinish();
                                         }};
              }});

// A full head-up display: 500 sprites in 20 materials, against one draw for each.
const BenchRegistration sprites(
    {"sprites", []
     {
         constexpr int kMaterials = 20, kPerMaterial = 25;
         std::shared_ptr<KDX9Device> device = OpenDevice();
         auto bare = std::make_shared<BareOpenGl>();
         auto materials = std::make_shared<std::vector<Material>>(kMaterials);
         auto textures = std::make_shared<std::vector<TextureRef>>();
         for (Material& material : *materials)
         {
             textures->push_back(device->CreateTextureFromImage(nullptr, Image(16, 16, 18), TEXTURE_32_BIT));
             material.textures[0] = textures->back().get();
         }
         const auto withoutFilling = [](auto draw)
         {
             glEnable(GL_RASTERIZER_DISCARD);
             draw();
             glDisable(GL_RASTERIZER_DISCARD);
             glFinish();
         };
         return BenchRow::Sides{
             [=]
             {
                 withoutFilling(
                     [&]
                     {
                         device->Begin2D();
                         for (Material& material : *materials)
                         {
                             device->SetSpriteMaterial(&material);
                             for (int i = 0; i < kPerMaterial; ++i)
                                 device->AddSprite({i * 1.0f, 0, i + 2.0f, 2, 0, 0, 1, 1});
                         }
                         device->End2D();
                     });
                 device->Present();
             },
             [=]
             {
                 withoutFilling(
                     [&]
                     {
                         bare->Run(
                             [&]
                             {
                                 int place = 0;
                                 for (const TextureRef& texture : *textures)
                                 {
                                     glBindTextureUnit(0, texture->Memory()->Name());
                                     for (int i = 0; i < kPerMaterial; ++i, place += 4)
                                     {
                                         const float x = i;
                                         const SpriteVertex corners[] = {{x, 0, 1, 0xFFFFFFFF, 0, 0},
                                                                         {x + 2, 0, 1, 0xFFFFFFFF, 1, 0},
                                                                         {x, 2, 1, 0xFFFFFFFF, 0, 1},
                                                                         {x + 2, 2, 1, 0xFFFFFFFF, 1, 1}};
                                         glNamedBufferSubData(bare->Buffer(), place * sizeof(SpriteVertex),
                                                              sizeof corners, corners);
                                         glDrawArrays(GL_TRIANGLE_STRIP, place, 4);
                                     }
                                 }
                             });
                     });
             }};
     }});
} // namespace
