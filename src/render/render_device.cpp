#include "render/render_device.h"

namespace
{
RenderDevice* openDevice = nullptr;
}

RenderDevice* GetRenderDevice()
{
    return openDevice;
}

void SetRenderDevice(RenderDevice* device)
{
    openDevice = device;
}
