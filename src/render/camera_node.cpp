#include "render/camera_node.h"

#include <algorithm>

CameraNode::CameraNode() : SceneNode(RENDERABLE_CAMERA)
{
    ResetViewHistory();
}

void CameraNode::ResetViewHistory()
{
    Matrix4 view;
    MatrixInverseAffine(local, view);
    viewHistory.fill(view);
    ++cuts;
}

void CameraNode::PushViewHistory()
{
    std::shift_right(viewHistory.begin(), viewHistory.end(), 1);
    MatrixInverseAffine(local, viewHistory.front());
}
