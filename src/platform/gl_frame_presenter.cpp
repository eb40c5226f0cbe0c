#include "platform/gl_frame_presenter.h"

#include "platform/gl_texture.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <string>

namespace platform
{
namespace
{
constexpr float kCorners[][2] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}}; // from the upper left
constexpr VertexElement kCorner{0, VertexElement::Type::Float2, 0};

constexpr char kVertexShader[] = R"(#version 450
layout(location = 0) in vec2 corner;
layout(location = 0) out vec2 place;
void main()
{
    place = corner;
    gl_Position = vec4(2.0 * corner - 1.0, 0.0, 1.0);
}
)";

// Mesa's software renderer is twice as fast with a shader as simple as this, if the window has no depth
// buffer and the frame is stored in its byte order.
constexpr char kPixelShader[] = R"(#version 450
layout(binding = 0) uniform sampler2D frame;
layout(location = 0) in vec2 place;
layout(location = 0) out vec4 colour;
void main()
{
    colour = texture(frame, place);
}
)";
} // namespace

GlFramePresenter::GlFramePresenter()
    : layout_({&kCorner, 1}), corners_(sizeof kCorners, GlBuffer::Use::Static)
{
    std::string error;
    program_ = GlProgram::Link(kVertexShader, kPixelShader, error);
    corners_.Write(0, kCorners, sizeof kCorners);
}

void GlFramePresenter::Show(GlPipeline& pipeline, GlTexture& frame, int windowWidth, int windowHeight,
                            float aspect)
{
    // Mesa's software renderer updates the size of the window's buffer only while that is bound. Otherwise a
    // window that has grown, for instance because its monitor is back, would show a part of the frame.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (frame.Shape().width == windowWidth && frame.Shape().height == windowHeight)
    {
        frame.FrameBuffer(0, nullptr).CopyToWindow();
        return;
    }
    const int width = std::min(windowWidth, static_cast<int>(std::lround(windowHeight * aspect)));
    const int height = std::min(windowHeight, static_cast<int>(std::lround(windowWidth / aspect)));
    if (width < windowWidth || height < windowHeight)
    {
        constexpr float black[4] = {};
        glClearNamedFramebufferfv(0, GL_COLOR, 0, black);
    }
    DrawState state;
    state.depthTest = state.depthWrite = false;
    pipeline.SetState(state);
    pipeline.SetViewport((windowWidth - width) / 2, (windowHeight - height) / 2, width, height);
    pipeline.UseProgram(*program_);
    pipeline.UseTexture(0, &frame);
    pipeline.UseSampler(0, {.clampU = true, .clampV = true, .levels = Filter::None});
    pipeline.UseVertices(layout_, corners_, sizeof kCorners[0]);
    pipeline.Draw(Topology::TriangleStrip, 0, std::size(kCorners));
}
} // namespace platform
