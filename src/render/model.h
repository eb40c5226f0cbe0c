#pragma once

#include "core/byte_reader.h"
#include "render/material.h"
#include "render/mesh_node.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

// What a model file says about one of its materials.
struct MaterialDescription
{
    std::string name;
    std::string textures[3]; // file names, or ""
    uint32_t blendMode = 0;
    uint32_t flags = 0;
    int shaderIndex = 0;
    // Of a stage's materials alone.
    bool isLightMapped = false;
    uint32_t transparentLayer = 0;
    Vector4 colour1, colour2, colour3, colour4; // the material's own
    float power = 0.0f;

    // Everything but the textures.
    void CopyTo(Material& material) const;
};

// The shapes of a .kgm file. Its nodes have no parents yet: the owner puts them together.
class Model
{
public:
    // Makes or finds the material; it belongs to the caller and outlives the model.
    using MaterialCallback = std::function<Material*(const MaterialDescription&)>;

    Model(const std::string& path, const MaterialCallback& makeMaterial);
    Model(ByteView bytes, const std::string& path, const MaterialCallback& makeMaterial);

    std::vector<Surface> surfaces;
    std::vector<Mesh> meshes;
    std::deque<MeshNode> nodes;
    std::deque<SceneNode> dummies; // places with a name

private:
    std::vector<Bytes> blocks_; // vertices that surfaces keep in memory
};
