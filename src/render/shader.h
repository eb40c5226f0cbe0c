#pragma once

#include <cstdint>
#include <string>

struct Material;
struct Surface;

// Draws surfaces with one effect file. Its class decides which constants are uploaded for each material and
// surface.
class Shader
{
public:
    virtual ~Shader() = default;

    virtual int Begin(Material& material) = 0; // returns the number of passes
    virtual void BeginPass(int pass) = 0;
    virtual void End() = 0;
    virtual void Draw(Surface* surface, uint32_t drawWord) = 0;

    int priority = 0; // for sorting in the render queue
    std::string className;
    std::string effectFile;
};
