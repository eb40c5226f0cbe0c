#pragma once

#include "render/render_queue.h"
#include "render/scene_node.h"
#include "support/device.h"

#include <span>
#include <string>

// Images of the same thing side by side, to look at.
class FilmStrip
{
public:
    FilmStrip(int pictures, int width, int height);

    // Takes the next image: the node on a ground of squares of one metre, from the eye to the target.
    void Take(SceneNode& node, const Vector3& eye, const Vector3& target)
    {
        SceneNode* const nodes[] = {&node};
        Take(nodes, eye, target);
    }
    // Of several nodes, each with its whole subtree.
    void Take(std::span<SceneNode* const> nodes, const Vector3& eye, const Vector3& target);
    // How many colours the last image has: only a few if the node was not visible.
    size_t ColoursOfLast();
    void Save(const std::string& name) { device_.SavePng("pictures/" + name + ".png"); }

private:
    static void Submit(SceneNode& node, const CameraNode& camera, RenderQueue& queue);
    void DrawGround(const Vector3& around);

    int width_, height_;
    int taken_ = 0;
    TestDevice device_;
};
