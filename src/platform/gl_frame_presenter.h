#pragma once

#include "platform/gl_buffer.h"
#include "platform/gl_pipeline.h"
#include "platform/gl_program.h"

#include <memory>

namespace platform
{
// Puts finished frames into the window.
class GlFramePresenter
{
public:
    GlFramePresenter();

    // A frame of another size than the window fills a centred rectangle of the given aspect (width / height)
    // and has black bars beside it. Afterwards the window is the render target, with a viewport of its own.
    void Show(GlPipeline& pipeline, GlTexture& frame, int windowWidth, int windowHeight, float aspect);

private:
    std::unique_ptr<GlProgram> program_;
    GlVertexLayout layout_;
    GlBuffer corners_;
};
} // namespace platform
