#include "render/draw_context.h"

#include "render/effect.h"
#include "render/material.h"
#include "render/screen.h"
#include "render/texture.h"

#include <cstring>

using platform::BlendFactor;
using platform::Topology;

namespace
{
struct BlendFactors
{
    BlendFactor source, destination;
};

const BlendFactors kBlendModes[] = {
    {BlendFactor::One, BlendFactor::Zero},
    {BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha},
    {BlendFactor::One, BlendFactor::One},
    {BlendFactor::SourceAlpha, BlendFactor::One},
    {BlendFactor::Zero, BlendFactor::SourceAlpha},
    {BlendFactor::Zero, BlendFactor::SourceColour},
    {BlendFactor::Zero, BlendFactor::InverseSourceAlpha},
    {BlendFactor::One, BlendFactor::InverseSourceAlpha},
    {BlendFactor::InverseSourceAlpha, BlendFactor::SourceAlpha},
    {BlendFactor::One, BlendFactor::SourceAlpha},
};

// Comparisons and cull modes are numbered from 1 in the options.
platform::Compare CompareOf(int option)
{
    return static_cast<platform::Compare>((option - 1) & 7);
}

platform::Cull CullOf(int option)
{
    return option == CULL_CLOCKWISE           ? platform::Cull::Clockwise
           : option == CULL_COUNTER_CLOCKWISE ? platform::Cull::CounterClockwise
                                              : platform::Cull::None;
}

Topology TopologyOf(PrimitiveType type)
{
    return static_cast<Topology>(static_cast<int>(type) - 1);
}
} // namespace

void DrawContext::Open(int maxAnisotropy, int constantSlots)
{
    pipeline_ = std::make_unique<platform::GlPipeline>();
    options.Reset(maxAnisotropy);
    transforms.Reset();
    lights = Lights();
    state_ = {};
    alphaTest_ = false;
    constants.Open(constantSlots);
    constants.vertex.Set(15, Vector4{0.0f, 0.5f, 1.0f, 2.0f});
    constants.pixel.Set(0, Vector4{0.5f, 0.5f, 0.5f, 0.0f});
    buffers.CreateShared();
}

void DrawContext::Close()
{
    effect_ = nullptr;
    buffers.ReleaseAll();
    constants.Close();
    pipeline_.reset();
}

void DrawContext::SetTargetViewport(const Viewport& viewport)
{
    // Pixel centres are whole numbers here, and half a pixel further on in OpenGL. Shifting by exactly half
    // would put the edges of whole rectangles onto pixel centres.
    constexpr float kShift = 127.0f / 256.0f;
    pipeline_->SetViewport(viewport.x, viewport.y, viewport.width, viewport.height);
    const float width = viewport.width, height = viewport.height;
    platform::DeviceConstants& device = constants.device;
    device.shiftX = 2.0f * kShift / width;
    device.shiftY = -2.0f * kShift / height;
    device.viewportX = viewport.x;
    device.viewportY = viewport.y;
    device.viewportWidth = width;
    device.viewportHeight = height;
}

void DrawContext::UseMaterial(const Material& material)
{
    const uint32_t mode = material.blendMode < std::size(kBlendModes) ? material.blendMode : 0;
    state_.source = kBlendModes[mode].source;
    state_.destination = kBlendModes[mode].destination;
    alphaTest_ = (material.flags & MATERIAL_ALPHA_TEST) != 0;
    if (alphaTest_)
        constants.device.alphaReference = static_cast<int>(material.alphaReference & 255);
    if ((material.flags & MATERIAL_COLOUR_FACTOR) != 0)
        constants.pixel.Set(6, ChannelsOf(material.colourWord));
    state_.depthWrite = (material.flags & MATERIAL_NO_DEPTH_WRITE) == 0 && options.Get(RO_ZWRITE) != 0;
    const bool isTwoSided = (material.flags & MATERIAL_TWO_SIDED) != 0;
    state_.cull = isTwoSided ? platform::Cull::None : CullOf(options.Get(RO_CULL));
    clampFlags_ = material.flags;
}

void DrawContext::UseEffect(const Effect& effect, const Material& material)
{
    effect_ = &effect;
    for (int unit = 0; unit < platform::GlPipeline::kTextureUnits; ++unit)
    {
        Texture* texture = material.textures[unit];
        if ((effect.Source().textures & 1u << unit) == 0)
            continue;
        if (texture && texture->kind == Texture::NOTHING && !texture->loadTried && loadTexture)
            loadTexture(*texture);
        pipeline_->UseTexture(unit, texture ? texture->Memory() : nullptr);
    }
}

void DrawContext::UseSamplers()
{
    for (const EffectSampler& wanted : effect_->Source().samplers)
    {
        platform::SamplerState sampler = options.Sampler(wanted.unit);
        if (wanted.unit < 2)
        {
            sampler.clampU = (clampFlags_ & MATERIAL_CLAMP_U0 << 2 * wanted.unit) != 0;
            sampler.clampV = (clampFlags_ & MATERIAL_CLAMP_V0 << 2 * wanted.unit) != 0;
        }
        sampler.clampU = wanted.clampU.value_or(sampler.clampU);
        sampler.clampV = wanted.clampV.value_or(sampler.clampV);
        sampler.smaller = wanted.smaller.value_or(sampler.smaller);
        sampler.larger = wanted.larger.value_or(sampler.larger);
        sampler.levels = wanted.levels.value_or(sampler.levels);
        pipeline_->UseSampler(wanted.unit, sampler);
    }
}

// Applies all pending state before a draw. False if the effect or the buffer cannot draw.
bool DrawContext::Prepare(const VertexBuffer& vertices, int stride)
{
    if (!effect_ || !effect_->Layout() || !vertices.Memory())
        return false;
    state_.depthCompare = CompareOf(options.Get(RO_ZFUNC));
    state_.isFarthest = options.Get(RO_ZFUNC) == ZFUNC_BEHIND_ALL;
    // Without a vertex function, vertices are in the target's pixels, which is 2D as well. Additive 2D draws,
    // such as the sun's glow in the middle of a scene, have soft edges and look the same either way.
    const bool is2D = transforms.Is2D() || effect_->Source().passes[pass_].vertexFunction.empty();
    if (setMultisampling && !(is2D && state_.destination == BlendFactor::One))
        setMultisampling(!is2D);
    // Bits 0 to 2 mean "less", "equal" and "greater".
    constants.device.alphaCompare = options.Get(RO_ALPHAFUNC) - 1;
    pipeline_->SetState(state_);
    pipeline_->UseProgram(effect_->Program(pass_, alphaTest_));
    UseSamplers();
    constants.Upload();
    pipeline_->UseVertices(*effect_->Layout(), *vertices.Memory(), stride);
    return true;
}

// Vertices without a buffer go to the dynamic one; changed vertices update their own.
bool DrawContext::UploadVertices(Surface& surface, const VertexBuffer*& vertices, int& baseVertex)
{
    const bool hasChanged = surface.vertexData && (surface.flags & Surface::kVerticesChanged) != 0;
    const int bytes = surface.stride * surface.vertexCount;
    if (surface.vertexBuffer)
    {
        vertices = surface.vertexBuffer.get();
        const int offset = surface.stride * (surface.baseVertex + surface.minimumIndex);
        if (hasChanged && !surface.vertexBuffer->Write(offset, surface.vertexData, bytes))
            return false;
    }
    else
    {
        VertexBuffer& buffer = *buffers.DynamicVertices(surface.format, surface.stride);
        vertices = &buffer;
        std::byte* target = surface.vertexData && bytes > 0 ? buffer.AppendLock(bytes) : nullptr;
        baseVertex = buffer.elementNumber;
        if (!target)
            return false;
        std::memcpy(target, surface.vertexData, bytes);
        buffer.Unlock();
    }
    if (hasChanged)
        surface.flags &= ~Surface::kVerticesChanged;
    return true;
}

void DrawContext::Draw(Surface& surface)
{
    const VertexBuffer* vertices = nullptr;
    int baseVertex = surface.baseVertex;
    if (!effect_ || !UploadVertices(surface, vertices, baseVertex) || !Prepare(*vertices, surface.stride))
        return;

    const Topology topology = TopologyOf(surface.primitive);
    const int elements = ElementCount(surface.primitive, surface.primitiveCount);
    if (surface.indexCount == 0)
    {
        pipeline_->Draw(topology, baseVertex, elements);
        Count(surface.primitiveCount);
        return;
    }

    const IndexBuffer* indices = surface.indexBuffer.get();
    int startIndex = surface.startIndex;
    if (!indices)
    {
        IndexBuffer& dynamic = *buffers.DynamicIndices();
        const int bytes = surface.indexCount * static_cast<int>(sizeof(uint16_t));
        std::byte* target = surface.indexData ? dynamic.AppendLock(bytes) : nullptr;
        if (!target)
            return;
        std::memcpy(target, surface.indexData, bytes);
        startIndex = dynamic.elementNumber;
        dynamic.Unlock();
        indices = &dynamic;
    }
    if (!indices->Memory())
        return;
    pipeline_->UseIndices(*effect_->Layout(), *indices->Memory());
    pipeline_->DrawIndexed(topology, startIndex, elements, baseVertex);
    Count(surface.primitiveCount);
}

void DrawContext::DrawQuads(const VertexBuffer& vertices, int baseVertex, int quads)
{
    const IndexBufferRef& indices = buffers.QuadIndices();
    if (!indices || !indices->Memory() || !Prepare(vertices, vertices.Stride()))
        return;
    pipeline_->UseIndices(*effect_->Layout(), *indices->Memory());
    pipeline_->DrawIndexed(Topology::Triangles, 0, quads * 6, baseVertex);
    Count(quads * 2);
}

void DrawContext::Count(int primitives)
{
    ++counts.draws;
    counts.primitives += primitives;
    counts.stateChanges += pipeline_->TakeStateChanges();
}
