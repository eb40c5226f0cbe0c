/*
 * Sorts a frame's pixels into kinds with a chain of OpenGL sample queries, ending one and starting
 * the next where the kind of drawing changes. The overridden device calls do this through `Count`,
 * and `End` adds up the results for each kind. Outside `Begin` and `End` the rasterizer discards
 * everything and `Count` returns at once.
 */
#include "render/pixel_counter.h"

#include "render/bare_opengl.h"
#include "render/material.h"

#include <utility>

PixelCounter::PixelCounter(int width, int height)
{
    OpenBenchDevice(*this, width, height);
    glEnable(GL_RASTERIZER_DISCARD);
}

void PixelCounter::Begin()
{
    glDisable(GL_RASTERIZER_DISCARD);
    ResetStats();
    isCounting_ = true;
    Count(BLENDED);
}

// Only one query can be active, and it counts all pixels until the next one starts.
void PixelCounter::Count(Kind kind)
{
    if (!isCounting_)
        return;
    // Sprites still waiting belong to the query that is running, so they have to be drawn before
    // it ends.
    FlushSprites();
    // The first call of a frame has no query to end.
    if (std::exchange(isAsked_, true))
        glEndQuery(GL_SAMPLES_PASSED);
    unsigned query = 0;
    glGenQueries(1, &query);
    glBeginQuery(GL_SAMPLES_PASSED, query);
    queries_[isPreparing_ ? PREPARED : kind].push_back(query);
}

PixelCounter::Picture PixelCounter::End()
{
    FlushSprites();
    glEndQuery(GL_SAMPLES_PASSED);
    glEnable(GL_RASTERIZER_DISCARD);
    isCounting_ = isAsked_ = false;
    std::array<double, KINDS> screens{};
    for (int kind = 0; kind < KINDS; ++kind)
    {
        for (const unsigned query : queries_[kind])
        {
            GLuint64 pixels = 0;
            // Waits until the result is available.
            glGetQueryObjectui64v(query, GL_QUERY_RESULT, &pixels);
            // At 640 by 480, 153,600 pixels are 0.5 screens; overdraw can push the sum above 1.
            screens[kind] += static_cast<double>(pixels) / screenWidth / screenHeight;
        }
        glDeleteQueries(static_cast<int>(queries_[kind].size()), queries_[kind].data());
        queries_[kind].clear();
    }
    return {static_cast<int>(GetStat(0)), static_cast<int>(GetStat(1)), screens[SOLID], screens[BLENDED],
            screens[PREPARED]};
}

int PixelCounter::BeginMaterial(Material* material)
{
    Count(material->blendMode == BLEND_OFF ? SOLID : BLENDED);
    return KDX9Device::BeginMaterial(material);
}

void PixelCounter::EndMaterial()
{
    KDX9Device::EndMaterial();
    Count(BLENDED);
}

void PixelCounter::PushRenderTarget()
{
    isPreparing_ = true;
    KDX9Device::PushRenderTarget();
}

void PixelCounter::PopRenderTarget()
{
    KDX9Device::PopRenderTarget();
    isPreparing_ = false;
    Count(BLENDED);
}
