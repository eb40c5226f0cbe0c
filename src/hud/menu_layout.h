#pragma once

#include "core/mapped_property.h"

#include <deque>
#include <string>

class MenuCanvas;

// A palette colour from the database: PaletteId and Alpha.
struct MenuColour
{
    int palette = 1;
    float alpha = 1.0f;

    uint32_t Get(float opacity) const;
};

// A different one highlights the player's own or the selected row.
struct MenuColours
{
    MenuColour normal, selected;

    uint32_t Get(bool isSelected, float opacity) const
    {
        return (isSelected ? selected : normal).Get(opacity);
    }
};

// The bar behind each row of a table. Its ends may slant, and rows may be offset sideways.
struct MenuBar
{
    Vector2 leftUp, rightUp, rightDown, leftDown; // of the first row
    Vector4 rowAdjust;                            // x offset of each corner per row
    MenuColours colours;

    void Draw(MenuCanvas& canvas, int row, float rowAdvance, uint32_t colour) const;
};

// Text in each row.
struct MenuCell
{
    Vector2 position, rowAdjust;
    MenuColours colours;

    Vector2 At(int row, float rowAdvance) const
    {
        const auto n = static_cast<float>(row);
        return {position.x + n * rowAdjust.x, position.y + n * (rowAdjust.y + rowAdvance)};
    }
};

// Builds the rows that map a layout to its database table from the stems of their names.
class MenuLayoutRows
{
public:
    template <typename T> MenuLayoutRows& Add(std::string name, T& variable)
    {
        names_.push_back(std::move(name));
        rows_.push_back({names_.back().c_str(), PropertyCodeOf<T>(), &variable});
        return *this;
    }
    MenuLayoutRows& AddColour(const std::string& stem, MenuColour& colour);
    MenuLayoutRows& AddColours(const std::string& stem, MenuColours& colours);
    MenuLayoutRows& AddBar(const std::string& stem, MenuBar& bar);
    MenuLayoutRows& AddCell(const std::string& stem, MenuCell& cell);

    const MappedProperty* End();

private:
    std::deque<std::string> names_; // a deque, because the rows point to these strings
    std::vector<MappedProperty> rows_;
};
