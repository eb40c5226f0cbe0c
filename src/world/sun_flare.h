#pragma once

#include "render/camera_node.h"
#include "render/material.h"
#include "render/resources.h"
#include "world/static_tree.h"

#include <array>
#include <string>
#include <vector>

class RenderQueue;
class Track;

// The sun's glare: a glow around it, and lens flares that disappear when something covers the sun.
class SunFlare
{
public:
    // The script names two textures in data/global/flares/ and lists the lens flares.
    explicit SunFlare(const std::string& path);

    // Measures how much of the sun a view's camera can see. It does not wait for the GPU: the result stays in
    // a texture. Changes the render target, and uses the queue as scratch space.
    void UpdateVisibility(int view, const CameraNode& camera, const Track& track, RenderQueue& queue);
    // Both draw in the device's viewport, which must be the camera's.
    void DrawGlow(const CameraNode& camera);
    void DrawLensFlare(int view, const CameraNode& camera);

    Vector3 position{}; // relative to the camera

private:
    struct Element
    {
        Vector2 upperLeft, lowerRight; // of its part of the texture
        float size;                    // rad
        float sharpness;               // how fast it fades as the sun moves away from the centre
        float location;                // -1 on the sun, 0 in the centre, 1 opposite the sun
        float angleScale;              // how much it grows as the sun moves away from the centre
        float angleRotation;           // half turns while the sun crosses the screen
    };
    struct OnScreen // the sun in a view
    {
        bool isAhead;
        float x, y;                   // -1 to 1, y up
        float cosine;                 // of the angle to the centre of the view
        float scaleX, scaleY;         // pixels per radian
        int left, top, width, height; // of the viewport
    };

    // How much of the sun a view can see: the texture is white for all of it, and black for nothing.
    struct Sight
    {
        TextureRef share;
        bool isAhead = false;
    };

    void Load(const std::string& path);
    void PrepareOcclusion();
    OnScreen Find(const CameraNode& camera) const;
    void DrawOccluders(const Track& track, RenderQueue& queue);
    void AddUpInto(Texture& share);

    Material glow_, flare_, reduction_;
    float glowSize_ = 0.0f; // rad
    std::vector<Element> elements_;

    // Everything in front of the sun is drawn into a small texture, whose pixels are then added up.
    CameraNode occlusionCamera_;
    TextureRef occlusionTarget_;
    std::array<Sight, 4> sights_;
    VertexBufferRef pixelQuads_;
    std::vector<VisibleObject> visible_;
};
