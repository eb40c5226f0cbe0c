#pragma once

#include "render/file_cache.h"
#include "render/model.h"

// The shape of a driver. Drivers who differ only in their texture share it.
class SkinModel
{
public:
    explicit SkinModel(const std::string& path);

    const Surface& FirstSurface() const { return *model_.nodes[0].lods.levels[0].mesh->surfaces[0]; }

private:
    std::deque<Material> materials_;
    Model model_;
};

using SkinModelCache = FileCache<SkinModel>;

// One driver's look: the first surface of a shape, with a texture of its own.
class SkinInstance
{
public:
    // From then on, the texture manager also searches that folder.
    SkinInstance(std::shared_ptr<const SkinModel> model, const std::string& textureFolder,
                 const std::string& skinTexture);

    Material material;
    MeshNode node;

private:
    std::shared_ptr<const SkinModel> model_;
    Surface surface_;
    Mesh mesh_;
};
