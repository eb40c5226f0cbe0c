#pragma once

#include "platform/gl_pipeline.h"

#include <string>
#include <vector>

// A vertex layout, by the name that effects give in "inputStreamFormat".
struct VertexFormat
{
    const char* name;
    int stride;
    std::vector<platform::VertexElement> elements;
    int pixelPositionCoordinates = 0; // for vertices already in pixels
};

// Null for an unknown name.
const VertexFormat* FindVertexFormat(const std::string& name);
