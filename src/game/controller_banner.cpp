#include "game/controller_banner.h"

#include "app/fonts.h"
#include "app/translator.h"
#include "render/screen.h"

namespace
{
constexpr int kMissingController = 1540, kNoController = 1543; // phrases
} // namespace

void DrawControllerBanner(int missingController, Material* material)
{
    RenderDevice& device = *GetRenderDevice();
    const auto [scaleX, scaleY] = ScreenScale();
    device.Begin2D();
    device.SetSpriteMaterial(material);
    device.AddSprite(
        {0.0f, 120.0f * scaleY, 640.0f * scaleX, 360.0f * scaleY, 0.0f, 0.0f, 1.0f, 1.0f, 0x7F000000});
    device.End2D();

    BitmapFont* font = GetFonts()->FindFont("FontMedium");
    if (!font)
        return;
    const FontDrawState state(*font, scaleX, scaleY, 0xFFFFFFFF, TEXT_CENTRED);
    const std::u16string text =
        missingController < 0 ? Translator::Lookup(kNoController)
                              : FormatWide(Translator::Lookup(kMissingController), missingController + 1);
    font->DrawWrapped(text, 320.0f * scaleX, 160.0f * scaleY, 404.0f * scaleX);
}
