#include "render/vertex_format.h"

#include <algorithm>

namespace
{
using Type = platform::VertexElement::Type;

// Numbered as in `platform::VertexInputLocation`.
enum Location
{
    Position = 0,
    Normal = 1,
    Colour = 2,
    Texture0 = 3,
    Texture1 = 4,
    Texture2 = 5,
    Texture3 = 6,
};

const VertexFormat kFormats[] = {
    {"Pos", 12, {{Position, Type::Float3, 0}}},
    {"PosColor", 16, {{Position, Type::Float3, 0}, {Colour, Type::Colour, 12}}},
    {"PosTex1", 20, {{Position, Type::Float3, 0}, {Texture0, Type::Float2, 12}}},
    {"PosTex2",
     28,
     {{Position, Type::Float3, 0}, {Texture0, Type::Float2, 12}, {Texture1, Type::Float2, 20}}},
    {"PosColorTex1",
     24,
     {{Position, Type::Float3, 0}, {Colour, Type::Colour, 12}, {Texture0, Type::Float2, 16}}},
    {"PosNormColorTex1",
     36,
     {{Position, Type::Float3, 0},
      {Normal, Type::Float3, 12},
      {Colour, Type::Colour, 24},
      {Texture0, Type::Float2, 28}}},
    {"PosNormTex1",
     32,
     {{Position, Type::Float3, 0}, {Normal, Type::Float3, 12}, {Texture0, Type::Float2, 24}}},
    {"PosNormTex2",
     40,
     {{Position, Type::Float3, 0},
      {Normal, Type::Float3, 12},
      {Texture0, Type::Float2, 24},
      {Texture1, Type::Float2, 32}}},
    {"PosprojTex1", 24, {{Position, Type::Float4, 0}, {Texture0, Type::Float2, 16}}, 1},
    {"PosprojTex4",
     48,
     {{Position, Type::Float4, 0},
      {Texture0, Type::Float2, 16},
      {Texture1, Type::Float2, 24},
      {Texture2, Type::Float2, 32},
      {Texture3, Type::Float2, 40}},
     4},
};
} // namespace

const VertexFormat* FindVertexFormat(const std::string& name)
{
    const auto* found = std::find_if(std::begin(kFormats), std::end(kFormats),
                                     [&](const VertexFormat& format) { return name == format.name; });
    return found == std::end(kFormats) ? nullptr : found;
}
