#include "game/controller_banner.h"

#include "app/phrases.h"
#include "app/screen_pen.h"
#include "app/translator.h"
#include "core/wide_text.h"
#include "render/screen.h"

void DrawControllerBanner(std::u16string_view player, Material* material)
{
    RenderDevice& device = *GetRenderDevice();
    const auto [scaleX, scaleY] = ScreenScale();
    // Two lines between the standings of eight drivers and the options of the pause menu.
    constexpr float kTop = 290.0f, kBottom = 344.0f, kText = 300.0f;
    device.Begin2D();
    device.SetSpriteMaterial(material);
    device.AddSprite(
        {0.0f, kTop * scaleY, 640.0f * scaleX, kBottom * scaleY, 0.0f, 0.0f, 1.0f, 1.0f, 0x7F000000});
    device.End2D();

    const std::u16string text = player.empty()
                                    ? Translator::Lookup(PHRASE_NO_CONTROLLER)
                                    : FormatWide(Translator::Lookup(PHRASE_CONTROLLER_IS_MISSING), player);
    ScreenPen("FontMedium", 0xFFFFFFFF, TEXT_CENTRED).WriteWrapped(320.0f, kText, text, 560.0f);
}
