#pragma once

#include "core/mapped_property.h"
#include "render/material.h"
#include "render/post_parameters.h"
#include "render/resources.h"

#include <array>
#include <initializer_list>
#include <span>

class KDX9Device;

// Data.Effect.PostProcess
struct PostSettings
{
    Bool32 bloomDisable;           // no bloom on the screen
    Bool32 bloomShow;              // shows only the bloom
    Bool32 bloomFromLuminance;     // never from colours
    Bool32 bloomMonochromeCombine; // no effect
    int32_t bloomPasses = 2;
    Bool32 bloomDownsampled; // adds up increasingly wide blurs
    Bool32 radialBlurShow;   // shows only the motion blur
    int32_t radialBlurPasses = 2;
    float radialBlurZoomStart = 0.97f;
    float radialBlurZoomMultiplier = 0.97f;
    Vector2 radialBlurZoomCenter{0.5f, 0.5f};
    float radialBlurStrength = 1.0f;
    Bool32 colorFilter;
};

// Post-processing of the whole frame: colour grading, bloom, and motion blur towards the edges. All blurring
// is done in small textures.
class PostProcessor
{
public:
    explicit PostProcessor(KDX9Device& device);

    void SetRamp(const ColourRamps& ramps);
    void FilterColours();
    void GlowAndBlur(const PostParameters& parameters);

private:
    enum Effect
    {
        COPY,
        HIGHPASS4,
        HIGHPASS_LUMINANCE,
        BOX4,
        COMBINE2,
        MASK,
        LUMINANCE_TO_ALPHA,
        COLORREMAP_BY_ALPHA,
        EFFECTS
    };
    // A texture to sample, offset by this many texels from the pixel's own position.
    struct Tap
    {
        const TextureRef& texture;
        float x = 0.0f, y = 0.0f;
    };
    struct Vertex;

    // All draws go to the last target set, or to the screen.
    void SetTarget(const TextureRef& target, bool clear = false);
    void BackToScreen();
    void SetConstant(int index, const Vector4& value); // index among the effects' own constants, from 0
    void Draw(Effect effect, std::initializer_list<Tap> taps, uint32_t blendMode,
              std::span<const Vertex> triangles);
    void DrawQuad(Effect effect, std::initializer_list<Tap> taps, uint32_t blendMode = 0);

    void FindBrightPlaces(const Glow& glow);
    int Blur(); // returns the index of the work target with the result
    void BlurInto(int target, int source, int distance);
    int BlurByZoom(int source, int target); // the same
    void ZoomInto(int target, int source, float zoom);

    KDX9Device& device_;
    PostSettings settings_;
    MappedTable settingsTable_;
    Material material_;
    std::array<Shader*, EFFECTS> shaders_{};
    std::array<TextureRef, 7> work_;
    TextureRef screen_, filtered_; // screen-sized
    TextureRef ramp_, mask_;
    std::array<uint32_t, ColourRamps::kLength> texels_{};
    bool isReady_ = true; // all textures were created
    int targetWidth_ = 0, targetHeight_ = 0;
};
