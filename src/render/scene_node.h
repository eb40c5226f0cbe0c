#pragma once

#include "core/maths.h"
#include "render/renderable.h"

#include <string>
#include <vector>

struct GroundLightRecord;
struct QuadtreeEntry;

// A box and a sphere around the same centre.
struct Bounds
{
    Vector3 minimum, maximum, centre;
    float radius = 0.0f;
};

struct Sphere
{
    Vector3 centre;
    float radius = 0.0f;
};

// A renderable with a place in the track's spatial index, which finds it again after
// it has moved.
class RegisteredNode : public Renderable
{
public:
    using Renderable::Renderable;
    ~RegisteredNode() override;

    // Around the object where it is now.
    virtual Sphere WorldSphere() const = 0;
    // Asks the spatial index for a new place; nothing for an object that is in none.
    void MarkMoved();

    QuadtreeEntry* spatialEntry = nullptr;    // the spatial index's own
    uint32_t drawParameter = 0;               // the draw word of all its surfaces
    GroundLightRecord* groundLight = nullptr; // the owner's: where given, the draw parameter follows it
    bool hidden = false;
    bool listed = false; // stands on the PendingUpdateList
};

// Those that wait for their new place, in the order in which they moved.
std::vector<RegisteredNode*>& PendingUpdateList();

// A node of a hierarchy in which each one is placed relative to its parent.
class SceneNode : public RegisteredNode
{
public:
    explicit SceneNode(RenderableKind kind = RENDERABLE_NODE) : RegisteredNode(kind) {}
    ~SceneNode() override; // its children become free

    Sphere WorldSphere() const override { return {TransformPoint(bounds.centre, world), bounds.radius}; }

    void AttachTo(SceneNode& newParent); // as its first child
    void Detach();

    SceneNode* Parent() const { return parent_; }
    SceneNode* FirstChild() const { return firstChild_; }
    SceneNode* NextSibling() const { return nextSibling_; }

    // For this node and all below it.
    void UpdateWorldMatrices();
    void HideSubtree() { SetSubtreeHidden(true); }
    void ShowSubtree() { SetSubtreeHidden(false); }

    std::string name;
    Bounds bounds; // in the node's own space
    Matrix4 local;
    Matrix4 world;      // valid after UpdateWorldMatrices
    bool fixed = false; // keeps its world matrix; its children follow that one

private:
    void SetSubtreeHidden(bool hide);

    SceneNode* parent_ = nullptr;
    SceneNode* firstChild_ = nullptr;
    SceneNode* nextSibling_ = nullptr;
};
