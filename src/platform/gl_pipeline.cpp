#include "platform/gl_pipeline.h"

#include "platform/gl_program.h"
#include "platform/gl_texture.h"

#include <epoxy/gl.h>

namespace platform
{
namespace
{
const GLenum kBlendFactors[] = {GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA};
const GLenum kTopologies[] = {GL_POINTS,    GL_LINES,          GL_LINE_STRIP,
                              GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_TRIANGLE_FAN};

GLenum CompareFunction(Compare compare)
{
    return GL_NEVER + static_cast<GLenum>(compare); // both are in the same order
}

void Switch(GLenum capability, bool on)
{
    if (on)
        glEnable(capability);
    else
        glDisable(capability);
}

void SetCull(Cull cull)
{
    Switch(GL_CULL_FACE, cull != Cull::None);
    if (cull != Cull::None)
        glCullFace(cull == Cull::Clockwise ? GL_FRONT : GL_BACK);
}

void SetBlend(const DrawState& state)
{
    Switch(GL_BLEND, state.source != BlendFactor::One || state.destination != BlendFactor::Zero);
    glBlendFunc(kBlendFactors[static_cast<int>(state.source)],
                kBlendFactors[static_cast<int>(state.destination)]);
}

GLint SmallerFilter(const SamplerState& state)
{
    const bool linear = state.smaller == Filter::Linear;
    switch (state.levels)
    {
    case Filter::Point:
        return linear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    case Filter::Linear:
        return linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
    default:
        return linear ? GL_LINEAR : GL_NEAREST;
    }
}
} // namespace

GlVertexLayout::GlVertexLayout(std::span<const VertexElement> elements)
{
    glCreateVertexArrays(1, &name_);
    for (const VertexElement& element : elements)
    {
        const bool colour = element.type == VertexElement::Type::Colour;
        const int size = colour ? GL_BGRA : 2 + static_cast<int>(element.type);
        glEnableVertexArrayAttrib(name_, element.location);
        glVertexArrayAttribFormat(name_, element.location, size, colour ? GL_UNSIGNED_BYTE : GL_FLOAT, colour,
                                  element.offset);
        glVertexArrayAttribBinding(name_, element.location, 0);
    }
}

GlVertexLayout::~GlVertexLayout()
{
    glDeleteVertexArrays(1, &name_);
}

GlPipeline::GlPipeline()
{
    // Row 0 is the top row of every image, depth goes from 0 to 1, and front faces are clockwise.
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    glFrontFace(GL_CW);
    glDisable(GL_DITHER);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    Switch(GL_DEPTH_TEST, state_.depthTest);
    glDepthFunc(CompareFunction(state_.depthCompare));
}

GlPipeline::~GlPipeline()
{
    for (const auto& [state, name] : samplers_)
        glDeleteSamplers(1, &name);
}

void GlPipeline::SetState(const DrawState& state)
{
    if (state == state_)
        return;
    ++stateChanges_;
    if (state.source != state_.source || state.destination != state_.destination)
        SetBlend(state);
    if (state.depthTest != state_.depthTest)
        Switch(GL_DEPTH_TEST, state.depthTest);
    if (state.depthWrite != state_.depthWrite)
        glDepthMask(state.depthWrite);
    if (state.depthCompare != state_.depthCompare)
        glDepthFunc(CompareFunction(state.depthCompare));
    if (state.isFarthest != state_.isFarthest)
        glDepthRangef(state.isFarthest ? 1.0f : 0.0f, 1.0f);
    if (state.cull != state_.cull)
        SetCull(state.cull);
    state_ = state;
}

void GlPipeline::SetViewport(int x, int y, int width, int height)
{
    const std::array<int, 4> viewport{x, y, width, height};
    if (viewport == viewport_)
        return;
    viewport_ = viewport;
    glViewport(x, y, width, height);
}

void GlPipeline::UseProgram(const GlProgram& program)
{
    if (program.Serial() == program_)
        return;
    program_ = program.Serial();
    ++stateChanges_;
    glUseProgram(program.Name());
}

void GlPipeline::UseTexture(int unit, const GlTexture* texture)
{
    TextureUnit& bound = units_[unit];
    const uint64_t serial = texture ? texture->Serial() : 0;
    if (serial == bound.texture)
        return;
    ++stateChanges_;
    // A unit has a binding per texture type; the one of the other type must not stay readable.
    const bool cube = texture && texture->Shape().cube;
    if (cube != bound.cube || !texture)
        glBindTextureUnit(unit, 0);
    if (texture)
        glBindTextureUnit(unit, texture->Name());
    bound.texture = serial;
    bound.cube = cube;
}

void GlPipeline::UseSampler(int unit, const SamplerState& state)
{
    TextureUnit& bound = units_[unit];
    if (bound.hasSampler && bound.sampler == state)
        return;
    ++stateChanges_;
    glBindSampler(unit, Sampler(state));
    bound.sampler = state;
    bound.hasSampler = true;
}

unsigned GlPipeline::Sampler(const SamplerState& state)
{
    unsigned& name = samplers_[state];
    if (name != 0)
        return name;
    glCreateSamplers(1, &name);
    glSamplerParameteri(name, GL_TEXTURE_WRAP_S, state.clampU ? GL_CLAMP_TO_EDGE : GL_REPEAT);
    glSamplerParameteri(name, GL_TEXTURE_WRAP_T, state.clampV ? GL_CLAMP_TO_EDGE : GL_REPEAT);
    glSamplerParameteri(name, GL_TEXTURE_WRAP_R, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, SmallerFilter(state));
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER, state.larger == Filter::Linear ? GL_LINEAR : GL_NEAREST);
    if (state.anisotropy > 1)
        glSamplerParameterf(name, GL_TEXTURE_MAX_ANISOTROPY_EXT, state.anisotropy);
    return name;
}

void GlPipeline::UseVertices(GlVertexLayout& layout, const GlBuffer& buffer, int stride)
{
    if (layout.serial_ != layout_)
    {
        layout_ = layout.serial_;
        glBindVertexArray(layout.name_);
    }
    if (buffer.Serial() == layout.vertices_ && stride == layout.stride_)
        return;
    layout.vertices_ = buffer.Serial();
    layout.stride_ = stride;
    glVertexArrayVertexBuffer(layout.name_, 0, buffer.Name(), 0, stride);
}

void GlPipeline::UseIndices(GlVertexLayout& layout, const GlBuffer& buffer)
{
    if (buffer.Serial() == layout.indices_)
        return;
    layout.indices_ = buffer.Serial();
    glVertexArrayElementBuffer(layout.name_, buffer.Name());
}

void GlPipeline::Clear(const ClearValues& values)
{
    const auto channel = [&](int shift) { return ((values.argb >> shift) & 0xFF) / 255.0f; };
    glEnable(GL_SCISSOR_TEST);
    glScissor(viewport_[0], viewport_[1], viewport_[2], viewport_[3]);
    glDepthMask(GL_TRUE);
    glClearColor(channel(16), channel(8), channel(0), channel(24));
    glClearDepthf(values.depthValue);
    glClearStencil(0);
    glClear((values.colour ? GL_COLOR_BUFFER_BIT : 0) | (values.depth ? GL_DEPTH_BUFFER_BIT : 0) |
            (values.stencil ? GL_STENCIL_BUFFER_BIT : 0));
    glDepthMask(state_.depthWrite);
    glDisable(GL_SCISSOR_TEST);
}

void GlPipeline::Draw(Topology topology, int firstVertex, int count)
{
    glDrawArrays(kTopologies[static_cast<int>(topology)], firstVertex, count);
}

void GlPipeline::DrawIndexed(Topology topology, int firstIndex, int count, int baseVertex)
{
    const void* offset = reinterpret_cast<const void*>(firstIndex * sizeof(uint16_t));
    glDrawElementsBaseVertex(kTopologies[static_cast<int>(topology)], count, GL_UNSIGNED_SHORT, offset,
                             baseVertex);
}

const char* GlPipeline::TakeError()
{
    const char* name = nullptr;
    while (const GLenum error = glGetError())
        name = error == GL_INVALID_ENUM                    ? "invalid enum"
               : error == GL_INVALID_VALUE                 ? "invalid value"
               : error == GL_INVALID_OPERATION             ? "invalid operation"
               : error == GL_INVALID_FRAMEBUFFER_OPERATION ? "incomplete frame buffer"
                                                           : "out of memory";
    return name;
}
} // namespace platform
