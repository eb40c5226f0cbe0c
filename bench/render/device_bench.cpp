/*
 * Measures what the device adds to plain OpenGL calls, in two rows: many draws of one triangle,
 * and many small sprites spread over materials. Each row opens its own device first, because
 * `BareOpenGl` needs the OpenGL context, and prepares its data once. The two lambdas it returns
 * hold shared pointers to that data, so it outlives the setup function. Both sides of a row draw
 * the same shapes, and wait with `glFinish` so that work still queued is not left to the other
 * side's time.
 */
#include "platform/gl_texture.h"
#include "render/bare_opengl.h"
#include "render/image.h"
#include "render/material.h"
#include "render/texture.h"
#include "support/row.h"

#include <cstring>
#include <memory>

// The CPU cost of drawing, compared with the same OpenGL calls by hand.

namespace
{
const BenchRegistration
    drawCall({"draw-call", []
              {
                  // Both sides use this count, so their times compare draw for draw.
                  constexpr int kDraws = 1000;
                  std::shared_ptr<KDX9Device> device = OpenBenchDevice();
                  auto bare = std::make_shared<BareOpenGl>();
                  auto material = std::make_shared<Material>();
                  material->shader = device->GetShader(19); // its constant is the surface's colour
                  auto surface = std::make_shared<Surface>();
                  surface->stride = sizeof(SpriteVertex);
                  surface->vertexBuffer =
                      device->CreateVertexBuffer(kSpriteVertexFormat, surface->stride, 3, 0, POOL_MANAGED);
                  // The same three vertices that `BareOpenGl` keeps at the start of its own
                  // buffer.
                  std::memcpy(surface->vertexBuffer->LockRange(0, 0), kBenchTriangle, sizeof kBenchTriangle);
                  surface->vertexBuffer->Unlock();
                  surface->vertexCount = 3;
                  surface->primitiveCount = 1;
                  device->Begin2D(); // so that both fill the same pixels
                  return BenchRow::Sides{[=]
                                         {
                                             device->BeginMaterial(material.get());
                                             // One pass is begun for all the draws, so the cost of
                                             // setting up the material is spread over 1,000 of
                                             // them.
                                             device->BeginPass(0);
                                             // The colour differs from draw to draw, from
                                             // 0xFF000000 to 0xFF0003E7, so the constant has to be
                                             // set anew each time. The other side does the same
                                             // with its tint, from 0 to 0.999.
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
                                                         bare->DrawTriangle();
                                                     }
                                                 });
                                             glFinish();
                                         }};
              }});

// A full HUD: 500 sprites in 20 materials, compared with one draw for each.
const BenchRegistration sprites(
    {"sprites", []
     {
         constexpr int kMaterials = 20, kPerMaterial = 25;
         std::shared_ptr<KDX9Device> device = OpenBenchDevice();
         auto bare = std::make_shared<BareOpenGl>();
         // The vector gets its full size here and does not grow, so the addresses passed to
         // `SetSpriteMaterial` stay valid.
         auto materials = std::make_shared<std::vector<Material>>(kMaterials);
         auto textures = std::make_shared<std::vector<TextureRef>>();
         for (Material& material : *materials)
         {
             // The references are kept in `textures`, which the other side also reads to bind the
             // same pictures. When that vector grows, the references move but the textures do not,
             // so the pointers taken from them still hold.
             textures->push_back(device->CreateTextureFromImage(nullptr, Image(16, 16, 18), TEXTURE_32_BIT));
             material.textures[0] = textures->back().get();
         }
         return BenchRow::Sides{[=]
                                {
                                    DrawWithoutFilling(
                                        [&]
                                        {
                                            device->Begin2D();
                                            for (Material& material : *materials)
                                            {
                                                device->SetSpriteMaterial(&material);
                                                // Sprite 3 spans 3 to 5 across and 0 to 2 down, the
                                                // same square as `DrawSprite(place, 3, 0, 2)` on the
                                                // other side. Neighbours overlap by half.
                                                for (int i = 0; i < kPerMaterial; ++i)
                                                    device->AddSprite({i * 1.0f, 0, i + 2.0f, 2, 0, 0, 1, 1});
                                            }
                                            device->End2D();
                                        });
                                    device->Present();
                                },
                                [=]
                                {
                                    DrawWithoutFilling(
                                        [&]
                                        {
                                            bare->Run(
                                                [&]
                                                {
                                                    // It runs on across the textures, from 0 to 499, so
                                                    // no sprite overwrites another one of the same
                                                    // frame. The last one starts at byte 47,904, well
                                                    // within the buffer.
                                                    int place = 0;
                                                    for (const TextureRef& texture : *textures)
                                                    {
                                                        // The fragment shader reads unit 0, and `Run` binds
                                                        // a texture there again when the draws are done.
                                                        glBindTextureUnit(0, texture->Memory()->Name());
                                                        for (int i = 0; i < kPerMaterial; ++i)
                                                            bare->DrawSprite(place++, i, 0, 2);
                                                    }
                                                });
                                        });
                                }};
     }});
} // namespace
