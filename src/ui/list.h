#pragma once

#include "ui/window.h"

// Shows its items page by page in a grid of cells. The items belong to the list without being among its
// children.
class List : public Window
{
public:
    static constexpr const char* kScriptClass = "List";
    static std::span<const MethodTableEntry> Methods();

    List();

    void SetLayout(int columns, int rows, const Vector2& cellSize);
    void AddItem(Window& item); // needs a grid
    void SetPage(int page);     // from 0; wraps round at both ends

    void RemoveChild(Window& child) override;
    bool UpdatePointerOver(const Vector2& pointer) override;
    bool HandleEvent(const UiEvent& event) override;
    void OnRemoved() override;

private:
    struct Cell
    {
        Vector2 position;
        Window* item = nullptr;
    };

    void DrawContents(WindowPainter& painter) override;
    void DrawChildren(WindowPainter& painter) override;
    int CountPages() const;

    ResourceSlot active_{*this, {UiResource::BITMAP, UiResource::BITMAP_ACTIVE}};
    ResourceSlot inactive_{*this, {UiResource::BITMAP, UiResource::BITMAP_INACTIVE}};
    std::vector<Window*> items_;
    std::vector<Cell> cells_; // row by row
    Vector2 cellSize_;
    Vector2 padding_{10.0f, 10.0f}; // around the cells; used by the next SetLayout
    int itemsPerPage_ = 0;
    int page_ = -1;
};
