#pragma once

#include "platform/gl_buffer.h"
#include "platform/gl_frame_buffer.h"

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <utility>
#include <vector>

namespace platform
{
class GlProgram;
class GlTexture;

enum class BlendFactor : uint8_t
{
    Zero,
    One,
    SourceColour,
    SourceAlpha,
    InverseSourceAlpha,
};

enum class Cull : uint8_t
{
    None,
    Clockwise, // hides faces that are clockwise on the screen
    CounterClockwise,
};

// The value's bits mean "less" (1), "equal" (2) and "greater" (4).
enum class Compare : uint8_t
{
    Never,
    Less,
    Equal,
    LessEqual,
    Greater,
    NotEqual,
    GreaterEqual,
    Always,
};

// What a draw depends on besides its shaders and their inputs.
struct DrawState
{
    BlendFactor source = BlendFactor::One;
    BlendFactor destination = BlendFactor::Zero;
    bool depthTest = true;
    bool depthWrite = true;
    Compare depthCompare = Compare::LessEqual;
    bool isFarthest = false; // has the greatest depth everywhere
    Cull cull = Cull::None;

    bool operator==(const DrawState&) const = default;
};

enum class Filter : uint8_t
{
    None, // for `levels` only: no mipmapping
    Point,
    Linear,
};

// How a shader reads a texture.
struct SamplerState
{
    bool clampU = false;
    bool clampV = false;
    Filter smaller = Filter::Linear;
    Filter larger = Filter::Linear;
    Filter levels = Filter::Point;
    uint8_t anisotropy = 1;

    auto operator<=>(const SamplerState&) const = default;
};

struct VertexElement
{
    enum class Type : uint8_t
    {
        Float2,
        Float3,
        Float4,
        Colour, // an ARGB word
    };

    int location = 0; // the vertex shader's input location
    Type type = Type::Float3;
    int offset = 0;
};

// The layout of a vertex in its buffer.
class GlVertexLayout
{
public:
    explicit GlVertexLayout(std::span<const VertexElement> elements);
    ~GlVertexLayout();
    GlVertexLayout(const GlVertexLayout&) = delete;
    GlVertexLayout& operator=(const GlVertexLayout&) = delete;

private:
    friend class GlPipeline;

    unsigned name_ = 0;
    uint64_t serial_ = NextSerial();
    // OpenGL stores the buffer bindings with the layout.
    uint64_t vertices_ = 0;
    uint64_t indices_ = 0;
    int stride_ = 0;
};

enum class Topology : uint8_t
{
    Points,
    Lines,
    LineStrip,
    Triangles,
    TriangleStrip,
    TriangleFan,
};

// The OpenGL context's state. Skips calls that would not change it.
class GlPipeline
{
public:
    static constexpr int kTextureUnits = 4;

    GlPipeline();
    ~GlPipeline();
    GlPipeline(const GlPipeline&) = delete;
    GlPipeline& operator=(const GlPipeline&) = delete;

    void SetState(const DrawState& state);
    void SetViewport(int x, int y, int width, int height);
    void UseProgram(const GlProgram& program);
    void UseTexture(int unit, const GlTexture* texture); // null reads as black
    void UseSampler(int unit, const SamplerState& state);
    void UseVertices(GlVertexLayout& layout, const GlBuffer& buffer, int stride);
    void UseIndices(GlVertexLayout& layout, const GlBuffer& buffer); // 16-bit indices

    // Clears only the viewport, and depth even while draws do not write it.
    void Clear(const ClearValues& values);
    void Draw(Topology topology, int firstVertex, int count);
    void DrawIndexed(Topology topology, int firstIndex, int count, int baseVertex);

    // Number of states and bindings set since the last call.
    int TakeStateChanges() { return std::exchange(stateChanges_, 0); }
    // The name of an OpenGL error raised since the last call, or null.
    static const char* TakeError();

private:
    struct TextureUnit
    {
        uint64_t texture = 0;
        bool cube = false;
        SamplerState sampler;
        bool hasSampler = false;
    };

    unsigned Sampler(const SamplerState& state);

    DrawState state_;
    uint64_t program_ = 0;
    uint64_t layout_ = 0;
    std::array<TextureUnit, kTextureUnits> units_;
    std::map<SamplerState, unsigned> samplers_;
    std::array<int, 4> viewport_{-1, -1, -1, -1};
    int stateChanges_ = 0;
};
} // namespace platform
