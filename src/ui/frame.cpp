#include "ui/frame.h"

#include "render/screen.h"
#include "ui/window_painter.h"

std::span<const MethodTableEntry> Frame::Methods()
{
    static const MethodTableEntry methods[] = {Method<&Frame::AlignChildren>("AlignChild")};
    return methods;
}

void Frame::AlignChildren(float x, float y, float gapX, float gapY)
{
    for (Window* child : GetChildren())
    {
        if (child->type != BUTTON)
            continue;
        child->position = {x, y};
        x += gapX == 0.0f ? 0.0f : 2.0f * gapX + child->size.x;
        y += gapY == 0.0f ? 0.0f : 2.0f * gapY + child->size.y;
    }
}

void Frame::DrawContents(WindowPainter& painter)
{
    if (background_)
        painter.DrawStretched(*this, background_, colour);
    else if (options.drawBackgroundColour && options.useVertexColours)
    {
        QuadColours faded = vertexColours;
        for (uint32_t& corner : faded)
            corner = WithAlpha(corner, GetAlpha());
        painter.Fill(painter.RectOf(*this), faded);
    }
    else if (options.drawBackgroundColour)
        painter.Fill(painter.RectOf(*this), colour);
    painter.DrawTitle(*this, font_);
}
