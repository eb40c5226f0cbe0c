#pragma once

#include "render/kdx9_device.h"

#include <epoxy/gl.h>

#include <memory>

// Off-screen, with the game's effects.
void OpenBenchDevice(KDX9Device& device, int width, int height);
// The game's device with a target so small that fill rate does not matter.
std::unique_ptr<KDX9Device> OpenBenchDevice();

// The minimum for drawing: a program with one uniform colour, a buffer and a vertex layout.
class BareOpenGl
{
public:
    BareOpenGl();

    // The device caches its bindings, so they are restored afterwards.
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
    void DrawTriangle(); // the triangle in `kBenchTriangle`
    // A single sprite: writes its corners to this position in the buffer, and draws them at once.
    void DrawSprite(int place, float x, float y, float size);

private:
    void Attach(GLenum stage, const char* text);

    unsigned program_, buffer_ = 0, layout_ = 0;
    int tint_;
};

constexpr SpriteVertex kBenchTriangle[] = {
    {0, 0, 1, 0xFFFFFFFF, 0, 0}, {2, 0, 1, 0xFFFFFFFF, 1, 0}, {0, 2, 1, 0xFFFFFFFF, 0, 1}};

// Only the CPU's share: no pixels are filled.
template <typename Draw> void DrawWithoutFilling(Draw draw)
{
    glEnable(GL_RASTERIZER_DISCARD);
    draw();
    glDisable(GL_RASTERIZER_DISCARD);
    glFinish();
}
