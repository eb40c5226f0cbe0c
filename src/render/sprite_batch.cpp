#include "render/sprite_batch.h"

#include "render/draw_context.h"
#include "render/material.h"
#include "render/shader_library.h"

#include <cstring>

namespace
{
constexpr float kDepth = 1.0f; // from 0.5 to 10 is visible in 2D
} // namespace

void SpriteBatch::SetMaterial(Material* material)
{
    Flush();
    material_ = material;
}

int SpriteBatch::Add(const SpriteVertex (&vertices)[4])
{
    if (vertices_.size() == BufferStore::kQuads * 4)
        Flush();
    vertices_.insert(vertices_.end(), std::begin(vertices), std::end(vertices));
    return static_cast<int>(vertices_.size() / 4);
}

int SpriteBatch::Add(const SpriteRect& r)
{
    return Add({{r.x0, r.y0, kDepth, r.colour, r.u0, r.v0},
                {r.x1, r.y0, kDepth, r.colour, r.u1, r.v0},
                {r.x1, r.y1, kDepth, r.colour, r.u1, r.v1},
                {r.x0, r.y1, kDepth, r.colour, r.u0, r.v1}});
}

void SpriteBatch::Flush()
{
    if (!vertices_.empty() && material_ && context_.IsOpen())
        Draw();
    vertices_.clear();
}

void SpriteBatch::Restart()
{
    vertices_.clear();
    material_ = nullptr;
}

void SpriteBatch::Draw()
{
    VertexBuffer& buffer = *context_.buffers.DynamicVertices(kSpriteVertexFormat, sizeof(SpriteVertex));
    const size_t bytes = vertices_.size() * sizeof(SpriteVertex);
    std::byte* target = buffer.AppendLock(static_cast<int>(bytes));
    Shader* shader = material_->shader ? material_->shader : shaders_.Get(SHADER_PICTURE);
    if (!target || !shader)
        return;
    std::memcpy(target, vertices_.data(), bytes);
    const int baseVertex = buffer.elementNumber;
    buffer.Unlock();

    // Outside 2D, the batch is drawn with the matrices of the last surface.
    if (context_.transforms.Is2D())
        context_.transforms.Upload(context_.constants);
    const int passes = shader->Begin(*material_);
    for (int pass = 0; pass < passes; ++pass)
    {
        shader->BeginPass(pass);
        context_.DrawQuads(buffer, baseVertex, static_cast<int>(vertices_.size() / 4));
    }
    shader->End();
}
