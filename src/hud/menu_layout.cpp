#include "hud/menu_layout.h"

#include "ui/menu_canvas.h"

uint32_t MenuColour::Get(float opacity) const
{
    return GetPaletteColour(palette, alpha * opacity);
}

void MenuBar::Draw(MenuCanvas& canvas, int row, float rowAdvance, uint32_t colour) const
{
    const auto n = static_cast<float>(row);
    const auto corner = [&](const Vector2& first, float adjust) {
        return Vector2{first.x + n * adjust, first.y + n * rowAdvance};
    };
    canvas.FillQuad({corner(leftUp, rowAdjust.x), corner(rightUp, rowAdjust.y),
                     corner(rightDown, rowAdjust.z), corner(leftDown, rowAdjust.w)},
                    colour);
}

MenuLayoutRows& MenuLayoutRows::AddColour(const std::string& stem, MenuColour& colour)
{
    return Add(stem + "PaletteId", colour.palette).Add(stem + "Alpha", colour.alpha);
}

MenuLayoutRows& MenuLayoutRows::AddColours(const std::string& stem, MenuColours& colours)
{
    return AddColour(stem, colours.normal).AddColour(stem + "Selected", colours.selected);
}

MenuLayoutRows& MenuLayoutRows::AddBar(const std::string& stem, MenuBar& bar)
{
    return Add(stem + "_LeftUp", bar.leftUp)
        .Add(stem + "_RightUp", bar.rightUp)
        .Add(stem + "_RightDown", bar.rightDown)
        .Add(stem + "_LeftDown", bar.leftDown)
        .Add(stem + "RowAdjust", bar.rowAdjust)
        .AddColours(stem, bar.colours);
}

MenuLayoutRows& MenuLayoutRows::AddCell(const std::string& stem, MenuCell& cell)
{
    return Add(stem + "Position", cell.position)
        .Add(stem + "RowAdjust", cell.rowAdjust)
        .AddColours(stem, cell.colours);
}

const MappedProperty* MenuLayoutRows::End()
{
    rows_.push_back(kMappedEnd);
    return rows_.data();
}
