#include "render/scene_node.h"

namespace
{
// The next node, with parents before their children; null at the end of the subtree.
SceneNode* NextInSubtree(const SceneNode* node, const SceneNode* root)
{
    if (node->FirstChild())
        return node->FirstChild();
    while (node != root && !node->NextSibling())
        node = node->Parent();
    return node == root ? nullptr : node->NextSibling();
}
} // namespace

std::vector<RegisteredNode*>& PendingUpdateList()
{
    static std::vector<RegisteredNode*> list;
    return list;
}

RegisteredNode::~RegisteredNode()
{
    if (listed)
        std::erase(PendingUpdateList(), this);
}

void RegisteredNode::MarkMoved()
{
    if (listed || !spatialEntry)
        return;
    listed = true;
    PendingUpdateList().push_back(this);
}

SceneNode::~SceneNode()
{
    Detach();
    while (firstChild_)
        firstChild_->Detach();
}

void SceneNode::AttachTo(SceneNode& newParent)
{
    Detach();
    parent_ = &newParent;
    nextSibling_ = newParent.firstChild_;
    newParent.firstChild_ = this;
}

void SceneNode::Detach()
{
    if (!parent_)
        return;
    SceneNode** link = &parent_->firstChild_;
    while (*link != this)
        link = &(*link)->nextSibling_;
    *link = nextSibling_;
    parent_ = nextSibling_ = nullptr;
}

void SceneNode::UpdateWorldMatrices()
{
    for (SceneNode* node = this; node; node = NextInSubtree(node, this))
    {
        if (node->fixed)
            continue;
        if (node->parent_)
            MatrixMultiplyAffine(node->world, node->local, node->parent_->world);
        else
            node->world = node->local;
        node->MarkMoved();
    }
}

void SceneNode::SetSubtreeHidden(bool hide)
{
    for (SceneNode* node = this; node; node = NextInSubtree(node, this))
        node->hidden = hide;
}
