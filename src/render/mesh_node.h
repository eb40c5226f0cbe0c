#pragma once

#include "render/scene_node.h"
#include "render/surface.h"

#include <vector>

// Surfaces that are drawn together. They belong to the model.
struct Mesh
{
    Bounds bounds;
    std::vector<Surface*> surfaces;
};

// Up to three meshes of one object, from fine to coarse.
struct LodTable
{
    struct Level
    {
        const Mesh* mesh = nullptr; // none hides the object
        float switchDistance = 0.0f;
    };

    Level levels[3];
    int count = 0;
    int forcedLevel = -1; // -1: the distance decides
};

// Null when nothing is to be drawn at that distance.
const Mesh* SelectLod(const LodTable& table, float distance);

// A node that draws a mesh, as fine as the distance asks for.
class MeshNode : public SceneNode
{
public:
    MeshNode() : SceneNode(RENDERABLE_MESH) {}

    void Submit(const CameraNode& camera, uint32_t planeMask, RenderQueue& queue) override;

    LodTable lods;
    BonePalette bones;   // with matrices, the node is drawn as a skinned one
    Matrix4 lastPicture; // where it stood then, for PictureMotion
};
