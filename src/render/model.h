#pragma once

#include "core/byte_reader.h"
#include "render/material.h"
#include "render/mesh_node.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

// A material as a model file describes it.
struct MaterialDescription
{
    std::string name;
    std::string textures[3]; // file names, or ""
    uint32_t blendMode = 0;
    uint32_t flags = 0;
    int shaderIndex = 0;
    // Only for materials of a stage.
    bool isLightMapped = false;
    uint32_t transparentLayer = 0;
    Vector4 colour1, colour2, colour3, colour4; // the first one is the diffuse colour
    float power = 0.0f;

    // Copies everything but the textures.
    void CopyTo(Material& material) const;
};

// The shapes in a .kgm file. Its nodes have no parents yet: the owner builds the hierarchy.
class Model
{
public:
    // Creates or finds a material. It belongs to the caller and must outlive the model.
    using MaterialCallback = std::function<Material*(const MaterialDescription&)>;

    Model(const std::string& path, const MaterialCallback& makeMaterial);
    Model(ByteView bytes, const std::string& path, const MaterialCallback& makeMaterial);

    std::vector<Surface> surfaces;
    std::vector<Mesh> meshes;
    std::deque<MeshNode> nodes;
    std::deque<SceneNode> dummies; // named positions

private:
    std::vector<Bytes> blocks_; // vertices of surfaces without a buffer
};
