#pragma once

#include "core/maths.h"
#include "render/renderable.h"

#include <string>
#include <vector>

struct GroundLightRecord;
struct QuadtreeEntry;

// A box and a sphere with the same centre.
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

// A renderable in the track's spatial index, which has to be updated after it has moved.
class RegisteredNode : public Renderable
{
public:
    using Renderable::Renderable;
    ~RegisteredNode() override;

    // Around the object's current position.
    virtual Sphere WorldSphere() const = 0;
    // Has the spatial index updated. Does nothing for an object that is in none.
    void MarkMoved();

    QuadtreeEntry* spatialEntry = nullptr;    // owned by the spatial index
    uint32_t drawParameter = 0;               // the draw word for all its surfaces
    GroundLightRecord* groundLight = nullptr; // owned elsewhere: if set, the draw parameter follows it
    bool hidden = false;
    bool listed = false; // is on the PendingUpdateList
};

// Objects waiting for an update of the spatial index, in the order in which they moved.
std::vector<RegisteredNode*>& PendingUpdateList();

// A node in a hierarchy, placed relative to its parent.
class SceneNode : public RegisteredNode
{
public:
    explicit SceneNode(RenderableKind kind = RENDERABLE_NODE) : RegisteredNode(kind) {}
    ~SceneNode() override; // detaches its children

    Sphere WorldSphere() const override { return {TransformPoint(bounds.centre, world), bounds.radius}; }

    void AttachTo(SceneNode& newParent); // as its first child
    void Detach();

    SceneNode* Parent() const { return parent_; }
    SceneNode* FirstChild() const { return firstChild_; }
    SceneNode* NextSibling() const { return nextSibling_; }

    // These also apply to all nodes below this one.
    void UpdateWorldMatrices();
    void HideSubtree() { SetSubtreeHidden(true); }
    void ShowSubtree() { SetSubtreeHidden(false); }

    std::string name;
    Bounds bounds; // in local space
    Matrix4 local;
    Matrix4 world;      // valid after UpdateWorldMatrices
    bool fixed = false; // keeps its world matrix, which its children follow

private:
    void SetSubtreeHidden(bool hide);

    SceneNode* parent_ = nullptr;
    SceneNode* firstChild_ = nullptr;
    SceneNode* nextSibling_ = nullptr;
};
