#pragma once

#include "core/maths.h"
#include "render/bitmap_font.h"
#include "ui/ui_resource.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

class Window;

// Units of the screen
struct ScreenRect
{
    float x = 0.0f, y = 0.0f, width = 0.0f, height = 0.0f;
};

// Draws windows, one layer at a time, as bright as `light`, and fades with all menus what does not ignore
// that. Places and sizes are units; edges lie on whole pixels, so that neighbours meet. 2D drawing has begun.
class WindowPainter
{
public:
    using Colour = std::optional<uint32_t>; // ARGB; the resource's own without one

    WindowPainter(Material& plain, int layer, float menusAlpha, float seconds, float light = 1.0f)
        : layer(layer), seconds(seconds), plain_(plain), menusAlpha_(menusAlpha), light_(light), alpha_(light)
    {
    }

    void Fill(const ScreenRect& rect, uint32_t colour);
    void Fill(const ScreenRect& rect, const QuadColours& colours);
    void FillQuad(const QuadCorners& corners, const QuadColours& colours);

    // Without a resource these draw nothing. Those for a window fade the resource's own colour with it.
    // Stretched into the rectangle; `part` is that of the picture, in shares.
    void DrawPicture(UiResource* picture, const ScreenRect& rect, Colour colour = {},
                     const PicturePart& part = {});
    // Over the whole window.
    void DrawStretched(const Window& window, UiResource* picture, Colour colour = {});
    // In its middle, in the picture's own size or smaller.
    void DrawFitted(const Window& window, UiResource* picture, Colour colour = {});
    // Of windows and dialogs, with what lies inside.
    void DrawBorders(const ScreenRect& all);

    // The window's title, centred and wrapped as the window wants it.
    void DrawTitle(const Window& window, const UiResource* font, Colour colour = {});

    struct TextLook
    {
        const UiResource* font = nullptr;
        Colour colour = {};
        float scale = 1.0f;
        uint32_t alignment = TEXT_LEFT; // around the place that is told
        float lineStep = 0.0f;          // each line begins so much further to the right
    };
    void DrawText(const TextLook& look, const Vector2& place, std::u16string_view text);
    // With the keys and colours that the text names: see app/button_text.h.
    void DrawButtonText(const TextLook& look, const Vector2& place, std::u16string_view text);

    static ScreenRect RectOf(const Window& window);

    // The colour as it is drawn in the current window.
    uint32_t Faded(uint32_t colour) const;
    // Set for each window before it draws.
    void FadeWithMenus(bool fades) { alpha_ = light_ * (fades ? menusAlpha_ : 1.0f); }

    const int layer;
    const float seconds; // on the menus' clock

private:
    void AddQuad(Material& material, const QuadCorners& corners, QuadColours colours,
                 const PicturePart& part);

    Material& plain_;
    const float menusAlpha_, light_;
    float alpha_;
};
