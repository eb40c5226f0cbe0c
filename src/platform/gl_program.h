#pragma once

#include "platform/gl_buffer.h"

#include <memory>
#include <string>

namespace platform
{
// A vertex and a pixel shader, linked.
class GlProgram
{
public:
    // Null if the driver rejects them; `error` then holds its message.
    static std::unique_ptr<GlProgram> Link(const std::string& vertexShader, const std::string& pixelShader,
                                           std::string& error);
    ~GlProgram();
    GlProgram(const GlProgram&) = delete;
    GlProgram& operator=(const GlProgram&) = delete;

    unsigned Name() const { return name_; }
    uint64_t Serial() const { return serial_; }

private:
    GlProgram() = default;

    unsigned name_ = 0;
    uint64_t serial_ = NextSerial();
};
} // namespace platform
