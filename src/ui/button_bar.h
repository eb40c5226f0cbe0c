#pragma once

#include "ui/window.h"

#include <vector>

class SimpleButton;

// A row of images that the left and right keys scroll: the selected one is in the middle and larger than the
// others. Without scrolling they all lie side by side. Indices count from 0; each button also has an id,
// counted from 1.
class ButtonBar : public Window
{
public:
    static constexpr const char* kScriptClass = "ButtonBar";
    static std::span<const DescriptionKey> Keys();
    static std::span<const MethodTableEntry> Methods();

    ButtonBar() : Window(BUTTON_BAR) {}

    bool OnKey(int key) override;
    void OnActivate() override;
    void CallScriptMethod(const char* name, int number) override;
    void RemoveChild(Window& child) override;
    void OnRemoved() override;

    SimpleButton& AddButton();
    void Select(int index);

private:
    struct Entry
    {
        SimpleButton* button;
        bool isDisabled = false, isEnabled = false; // which of the two marks is drawn over it
    };

    void DrawContents(WindowPainter& painter) override;
    void DrawSlots(WindowPainter& painter);
    void DrawRow(WindowPainter& painter);
    void DrawSlot(WindowPainter& painter, const Entry& entry, const Vector2& place, const Vector2& slot);

    bool HasEntry(int index) const { return index >= 0 && index < static_cast<int>(entries_.size()); }
    Entry* FindEntry(int id);
    void Move(int step);
    float SlideShare(double seconds) const; // 1 when it has ended
    Vector2 PictureSizeOf(const SimpleButton& button) const;

    Vector2 slotSize_{50.0f, 50.0f}, selectedSlotSize_{50.0f, 50.0f};
    Vector2 buttonSize_; // of the images; 0 keeps each image's own size
    int slots_ = 10;
    bool scrolls_ = true;
    float padding_ = 6.0f;
    bool canMove_ = true;
    ResourceSlot background_{*this}, selection_{*this}, disabled_{*this}, enabled_{*this};

    std::vector<Entry> entries_;
    int lastId_ = 0;
    int selected_ = 0;
    int slide_ = 0; // the direction of the last move
    double slideStart_ = -1.0;
};
