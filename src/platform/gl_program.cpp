#include "platform/gl_program.h"

#include <epoxy/gl.h>

namespace platform
{
namespace
{
class ShaderObject
{
public:
    ShaderObject(GLenum kind, const std::string& text) : name_(glCreateShader(kind))
    {
        const char* source = text.c_str();
        glShaderSource(name_, 1, &source, nullptr);
        glCompileShader(name_);
    }
    ~ShaderObject() { glDeleteShader(name_); }
    ShaderObject(const ShaderObject&) = delete;
    ShaderObject& operator=(const ShaderObject&) = delete;

    unsigned Name() const { return name_; }

    std::string Complaint() const
    {
        GLint works = 0, length = 0;
        glGetShaderiv(name_, GL_COMPILE_STATUS, &works);
        glGetShaderiv(name_, GL_INFO_LOG_LENGTH, &length);
        std::string text(works ? 0 : length + 1, '\0');
        if (!works)
            glGetShaderInfoLog(name_, length, nullptr, text.data());
        return text;
    }

private:
    unsigned name_;
};
} // namespace

std::unique_ptr<GlProgram> GlProgram::Link(const std::string& vertexShader, const std::string& pixelShader,
                                           std::string& error)
{
    const ShaderObject vertex(GL_VERTEX_SHADER, vertexShader);
    const ShaderObject pixel(GL_FRAGMENT_SHADER, pixelShader);
    std::unique_ptr<GlProgram> program(new GlProgram);
    program->name_ = glCreateProgram();
    glAttachShader(program->name_, vertex.Name());
    glAttachShader(program->name_, pixel.Name());
    glLinkProgram(program->name_);
    GLint works = 0;
    glGetProgramiv(program->name_, GL_LINK_STATUS, &works);
    if (works)
        return program;

    GLint length = 0;
    glGetProgramiv(program->name_, GL_INFO_LOG_LENGTH, &length);
    std::string complaint(length + 1, '\0');
    glGetProgramInfoLog(program->name_, length, nullptr, complaint.data());
    error = vertex.Complaint() + pixel.Complaint() + complaint;
    return nullptr;
}

GlProgram::~GlProgram()
{
    glDeleteProgram(name_);
}
} // namespace platform
