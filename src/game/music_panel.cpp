#include "game/music_panel.h"

#include "app/fonts.h"
#include "audio/music_player.h"
#include "render/texture.h"
#include "render/texture_manager.h"

#include <cmath>

namespace
{
constexpr const char* kPicture = "data/menu/musicbar.tga";
constexpr float kLeft = 48.0f, kTop = 60.0f; // of a screen of 640 x 480
constexpr float kTextSeconds = 5.0f, kOtherSeconds = 0.15f;

float ScaleX()
{
    return static_cast<float>(GetRenderDevice()->screenWidth) / 640.0f;
}

float ScaleY()
{
    return static_cast<float>(GetRenderDevice()->screenHeight) / 480.0f;
}
} // namespace

void MusicPanel::Create()
{
    material_ = {};
    material_.name = "music_panel";
    material_.blendMode = 1;
    material_.flags = MATERIAL_NO_DEPTH_WRITE | MATERIAL_CLAMP_U0 | MATERIAL_CLAMP_V0;
    if (TextureManager::FileExists(kPicture))
        material_.textures[0] = GetTextureManager()->GetTexture(TEXTURES_FRONT_END, kPicture, 6);
}

void MusicPanel::Destroy()
{
    material_.textures[0] = nullptr;
    Hide();
}

void MusicPanel::Draw(uint32_t realStepMs)
{
    if (phase_ == HIDDEN || !material_.textures[0])
        return;
    time_ += static_cast<float>(realStepMs) * 0.001f;
    const float share = std::fmin(time_ / (phase_ == TEXT ? kTextSeconds : kOtherSeconds), 1.0f);
    const float width = static_cast<float>(material_.textures[0]->width);
    switch (phase_)
    {
    case SLIDE_IN:
        DrawBar((1.0f - (1.0f - share) * (1.0f - share)) * (width + kLeft) - width, 1.0f);
        break;
    case FADE_OUT:
        DrawBar(kLeft, 1.0f - share);
        break;
    default:
        DrawBar(kLeft, 1.0f);
        break;
    }
    if (phase_ >= TEXT_IN && phase_ <= TEXT_OUT)
        DrawTitle(phase_ == TEXT_IN ? share : phase_ == TEXT ? 1.0f : 1.0f - share);
    if (share < 1.0f)
        return;
    phase_ = phase_ == FADE_OUT ? HIDDEN : static_cast<Phase>(phase_ + 1);
    time_ = 0.0f;
}

void MusicPanel::DrawBar(float left, float alpha)
{
    RenderDevice& device = *GetRenderDevice();
    const Texture& picture = *material_.textures[0];
    const float halfU = 0.5f / static_cast<float>(picture.width),
                halfV = 0.5f / static_cast<float>(picture.height);
    const float x = left * ScaleX(), y = kTop * ScaleY();
    device.Begin2D();
    device.SetSpriteMaterial(&material_);
    device.AddSprite({x, y, x + static_cast<float>(picture.width) * ScaleX(),
                      y + static_cast<float>(picture.height) * ScaleY(), halfU, halfV, 1.0f + halfU,
                      1.0f + halfV, static_cast<uint32_t>(std::lrint(alpha * 255.0f)) << 24 | 0xFFFFFF});
    device.End2D();
}

void MusicPanel::DrawTitle(float alpha)
{
    BitmapFont* font = GetFonts()->FindFont("FontSmall");
    if (!font)
        return;
    const uint32_t colour = static_cast<uint32_t>(std::lrint(alpha * 255.0f)) << 24 | 0xFFFFFF;
    const FontDrawState state(*font, ScaleX(), ScaleY(), colour, TEXT_LEFT);
    const MusicTrackInfo& track = MusicPlayer::GetTrackInfo();
    font->Printf(61.0f * ScaleX(), 68.0f * ScaleY(), u"%S:\n%S", track.artist, track.song);
}
