#pragma once

#include "platform/gl_pipeline.h"

#include <string>
#include <vector>

// The vertices that an effect reads, by the name in its "inputStreamFormat".
struct VertexFormat
{
    const char* name;
    int stride;
    std::vector<platform::VertexElement> elements;
    int pixelPositionCoordinates = 0; // texture coordinates of vertices that lie in the target's pixels
};

// Null for a name that no format has.
const VertexFormat* FindVertexFormat(const std::string& name);
