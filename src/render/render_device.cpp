#include "render/render_device.h"

namespace
{
RenderDevice* openDevice = nullptr;
} // namespace

RenderDevice* GetRenderDevice()
{
    return openDevice;
}

void SetRenderDevice(RenderDevice* device)
{
    openDevice = device;
}
