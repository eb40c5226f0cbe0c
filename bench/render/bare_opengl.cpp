/*
 * Builds the two sides of the drawing benchmarks: the game's device, off-screen with its shader
 * list loaded, and a small OpenGL program to compare it with. The `BareOpenGl` constructor makes
 * OpenGL calls, so a device has to be open before it runs. It binds neither its program nor its
 * layout, which is why the draw methods belong inside `Run`. Both draw methods share one buffer: a
 * sprite written to place 0 replaces the triangle stored there.
 */
#include "render/bare_opengl.h"

#include <cstdlib>
#include <filesystem>

void OpenBenchDevice(KDX9Device& device, int width, int height)
{
    // The effects are read by the file names that the game uses.
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(CONTENT_FOLDER);
    DisplayMode mode;
    mode.width = width;
    mode.height = height;
    if (!device.Open("bench", mode, 0, 0, DEVICE_OFF_SCREEN | DEVICE_WINDOWED | DEVICE_PIXEL_CONSTANTS))
        std::abort();
    device.LoadShaderList("data/shader/shaderlib_pro.ini", "data/shader/");
    // No scene is ended here, so the caller gets a device that is ready to draw.
    device.BeginScene(0);
    std::filesystem::current_path(before);
}

std::unique_ptr<KDX9Device> OpenBenchDevice()
{
    auto device = std::make_unique<KDX9Device>();
    OpenBenchDevice(*device, 64, 64);
    return device;
}

BareOpenGl::BareOpenGl()
{
    program_ = glCreateProgram();
    // Dividing by 32 and subtracting 1 maps 0 to 64 onto -1 to 1, to suit the 64 by 64 target: 32
    // becomes 0, the middle.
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
    // With 24 bytes to a vertex a sprite takes 96, so places 0 to 10,921 fit.
    glNamedBufferData(buffer_, 1 << 20, nullptr, GL_STREAM_DRAW);
    glNamedBufferSubData(buffer_, 0, sizeof kBenchTriangle, kBenchTriangle);
    glCreateVertexArrays(1, &layout_);
    glVertexArrayVertexBuffer(layout_, 0, buffer_, 0, sizeof(SpriteVertex));
    for (int i = 0; i < 3; ++i)
    {
        glEnableVertexArrayAttrib(layout_, i);
        glVertexArrayAttribBinding(layout_, i, 0);
    }
    glVertexArrayAttribFormat(layout_, 0, 3, GL_FLOAT, GL_FALSE, 0);
    // A colour such as 0xAARRGGBB lies in little-endian memory as blue, green, red, alpha, hence
    // the BGRA order.
    glVertexArrayAttribFormat(layout_, 1, GL_BGRA, GL_UNSIGNED_BYTE, GL_TRUE, 12);
    glVertexArrayAttribFormat(layout_, 2, 2, GL_FLOAT, GL_FALSE, 16);
}

void BareOpenGl::DrawTriangle()
{
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

void BareOpenGl::DrawSprite(int place, float x, float y, float size)
{
    const SpriteVertex corners[] = {{x, y, 1, 0xFFFFFFFF, 0, 0},
                                    {x + size, y, 1, 0xFFFFFFFF, 1, 0},
                                    {x, y + size, 1, 0xFFFFFFFF, 0, 1},
                                    {x + size, y + size, 1, 0xFFFFFFFF, 1, 1}};
    // Place 3 starts at byte 288, which is vertex 12 in the draw below.
    glNamedBufferSubData(buffer_, place * static_cast<GLintptr>(sizeof corners), sizeof corners, corners);
    glDrawArrays(GL_TRIANGLE_STRIP, place * 4, 4);
}

void BareOpenGl::Attach(GLenum stage, const char* text)
{
    const unsigned shader = glCreateShader(stage);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    glAttachShader(program_, shader);
}
