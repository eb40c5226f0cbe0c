#pragma once

namespace platform
{
// An OpenGL context without a window. Needs no display.
class OffScreenContext
{
public:
    OffScreenContext();
    ~OffScreenContext();
    OffScreenContext(const OffScreenContext&) = delete;
    OffScreenContext& operator=(const OffScreenContext&) = delete;

    bool Works() const { return context_ != nullptr; }

private:
    void* display_ = nullptr;
    void* context_ = nullptr;
};
} // namespace platform
