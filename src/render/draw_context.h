#pragma once

#include "platform/gl_pipeline.h"
#include "render/buffer_store.h"
#include "render/lights.h"
#include "render/render_options.h"
#include "render/shader_constants.h"
#include "render/surface.h"
#include "render/transforms.h"

#include <functional>
#include <memory>

class Effect;
struct EffectSampler;
struct Material;

// Totals since the statistics were last reset.
struct DrawCounts
{
    int draws = 0;
    int primitives = 0;
    int stateChanges = 0;
};

// Everything a draw depends on: matrices, lights, options, state, constants and buffers of the open device.
class DrawContext
{
public:
    void Open(int maxAnisotropy, int constantSlots);
    void Close();
    bool IsOpen() const { return pipeline_ != nullptr; }
    platform::GlPipeline& Pipeline() { return *pipeline_; }

    // The area of the render target for the next draws, in pixels.
    void SetTargetViewport(const Viewport& viewport);
    void SetDepthTest(bool on) { state_.depthTest = on; }

    void UseMaterial(const Material& material);
    void UseEffect(const Effect& effect, const Material& material);
    void UsePass(int pass) { pass_ = pass; }
    void EndEffect() { effect_ = nullptr; }

    // Draws with the current effect. Vertices and indices in memory go through the dynamic buffers.
    void Draw(Surface& surface);
    // Quads of four vertices each, from a vertex buffer.
    void DrawQuads(const VertexBuffer& vertices, int baseVertex, int quads);

    ShaderConstants constants;
    Transforms transforms;
    Lights lights;
    RenderOptions options;
    BufferStore buffers;
    DrawCounts counts;
    // Called when a texture is drawn before its file has been loaded.
    std::function<void(Texture&)> loadTexture;
    // Called before each draw: whether its edges are to be antialiased.
    std::function<void(bool)> setMultisampling;

private:
    bool Prepare(const VertexBuffer& vertices, int stride);
    void UseSamplers();
    bool UploadVertices(Surface& surface, const VertexBuffer*& vertices, int& baseVertex);
    void Count(int primitives);

    std::unique_ptr<platform::GlPipeline> pipeline_;
    platform::DrawState state_;
    bool alphaTest_ = false;
    uint32_t clampFlags_ = 0;
    const Effect* effect_ = nullptr;
    int pass_ = 0;
};
