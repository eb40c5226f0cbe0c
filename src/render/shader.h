#pragma once

#include <cstdint>
#include <string>

struct Material;
struct Surface;

// Draws surfaces in its own way: one effect file, with the constants that its
// class uploads for each material and each surface.
class Shader
{
public:
    virtual ~Shader() = default;

    virtual int Begin(Material& material) = 0; // the number of passes
    virtual void BeginPass(int pass) = 0;
    virtual void End() = 0;
    virtual void Draw(Surface* surface, uint32_t drawWord) = 0;

    int priority = 0; // the render queue sorts by it
    std::string className;
    std::string effectFile;
};
