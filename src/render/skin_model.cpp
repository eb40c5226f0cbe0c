#include "render/skin_model.h"

#include "core/fatal_error.h"
#include "render/texture_manager.h"

namespace
{
// Room for every pose, around the seat or the head of the thrown driver.
const Bounds kBounds{{-1.5f, -1.0f, -1.5f}, {1.5f, 1.5f, 1.5f}, {}, 2.0f};

bool HasSkin(const Model& model)
{
    return !model.nodes.empty() && model.nodes[0].lods.count > 0 &&
           !model.nodes[0].lods.levels[0].mesh->surfaces.empty();
}
} // namespace

SkinModel::SkinModel(const std::string& path)
    : model_(path,
             [this](const MaterialDescription& description)
             {
                 description.CopyTo(materials_.emplace_back());
                 return &materials_.back();
             })
{
    if (!HasSkin(model_))
        FatalError("SkinModelCache: NO SKIN MODEL FOUND! %s", path.c_str());
}

SkinInstance::SkinInstance(std::shared_ptr<const SkinModel> model, const std::string& textureFolder,
                           const std::string& skinTexture)
    : material(*model->FirstSurface().material), model_(std::move(model)),
      surface_(model_->FirstSurface()), mesh_{kBounds, {&surface_}}
{
    TextureManager& textures = *GetTextureManager();
    textures.SetSearchDir(textureFolder);
    textures.SetSecondarySearchDir("");
    material.textures[0] = textures.GetTexture(TEXTURES_CARS, skinTexture, 0);
    surface_.material = &material;

    node.lods.levels[0].mesh = &mesh_;
    node.lods.count = 1;
    node.lods.forcedLevel = 0;
    node.bounds = kBounds;
}
