#pragma once

#include "ui/window.h"

#include <functional>

// The button of native menus: it calls its owner, and scripts cannot create one.
class SimpleButton : public Window
{
public:
    static constexpr const char* kScriptClass = "SimpleButton";

    SimpleButton();

    bool OnKey(int key) override;
    void OnActivate() override;
    // Fades the button and leaves its colour alone.
    void SetAlpha(float alpha) override { opacity_ = alpha; }

    // The image that sets its size, if any.
    UiResource* GetPicture() const { return active_ ? active_ : inactive_ ? inactive_ : background_; }

    int id = 0;                        // set by the owner
    std::function<void(int)> onKey;    // the arrows, Escape, Delete: a CONTROLLER_BUTTON_ number
    std::function<void(int)> onAction; // Enter; passes the id

protected:
    void DrawContents(WindowPainter& painter) override;
    void ClearResources();

    float opacity_ = 1.0f;

private:
    void DrawBackground(WindowPainter& painter, uint32_t faded);

    ResourceSlot font_{*this, {UiResource::FONT}};
    ResourceSlot background_{*this, {UiResource::BITMAP}}; // used while there is no other image
    ResourceSlot active_{*this, {UiResource::BITMAP_ACTIVE}};
    ResourceSlot inactive_{*this, {UiResource::BITMAP_INACTIVE}};
};
