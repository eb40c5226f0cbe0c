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

// The sun's glare: a glow around it, and its reflections inside the camera, which go out when something
// stands before it.
class SunFlare
{
public:
    // The script names two pictures in data/global/flares/ and lists the reflections.
    explicit SunFlare(const std::string& path);

    // Finds out how much of the sun a view's camera sees, without waiting for the graphics card: the answer
    // stays in a texture. Changes the device's target; the queue is only borrowed.
    void UpdateVisibility(int view, const CameraNode& camera, const Track& track, RenderQueue& queue);
    // In the device's viewport, which shows the camera's view.
    void DrawGlow(const CameraNode& camera);
    void DrawLensFlare(int view, const CameraNode& camera);

    Vector3 position{}; // of the sun, from the camera

private:
    struct Element
    {
        Vector2 upperLeft, lowerRight; // of its part of the picture
        float size;                    // radians
        float sharpness;               // how fast it fades as the sun leaves the middle
        float location;                // -1 on the sun, 0 in the middle, from there to the other side
        float angleScale;              // how much it grows as the sun leaves the middle
        float angleRotation;           // half turns as the sun crosses the screen
    };
    struct OnScreen // the sun in a view
    {
        bool isAhead;
        float x, y;                   // -1 to 1, up
        float cosine;                 // to the middle of the view
        float scaleX, scaleY;         // pixels for each radian
        int left, top, width, height; // of the viewport
    };

    // Of the sun in one of the four views: a white texture for all of it, a black one for nothing.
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
    float glowSize_ = 0.0f; // radians
    std::vector<Element> elements_;

    // What stands before the sun is drawn into a small picture, whose pixels are then added up.
    CameraNode occlusionCamera_;
    TextureRef occlusionTarget_;
    std::array<Sight, 4> sights_;
    VertexBufferRef pixelQuads_;
    std::vector<VisibleObject> visible_;
};
