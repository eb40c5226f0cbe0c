#include "render/texture_manager.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "core/path_name.h"
#include "core/use_counted.h"
#include "render/render_device.h"
#include "render/texture.h"

#include <algorithm>

namespace
{
UseCounted<TextureManager> textureManager;

// A file that failed to load must not hold up the others.
bool IsPending(const Texture& texture)
{
    return !texture.loadTried && !(texture.state & Texture::HAS_CONTENTS);
}
} // namespace

void AcquireTextureManager()
{
    textureManager.Acquire();
}

void ReleaseTextureManager()
{
    textureManager.Release();
}

TextureManager* GetTextureManager()
{
    return textureManager.Get();
}

std::string TextureManager::FolderName(const std::string& folder)
{
    std::string name = ToLower(folder);
    if (!name.empty() && name.back() != '/' && name.back() != '\\')
        name += '/';
    return name;
}

bool TextureManager::FileExists(const std::string& name)
{
    return KCORE::File::Exists(name) ||
           (name.size() > 3 && KCORE::File::Exists(name.substr(0, name.size() - 3) + "dds"));
}

Texture* TextureManager::Find(int group, const std::string& name) const
{
    const auto& textures = groups_[group].textures;
    const auto found = std::ranges::find_if(textures, [&name](const TextureRef& texture)
                                            { return EqualsIgnoringCase(texture->name, name); });
    return found == textures.end() ? nullptr : found->get();
}

Texture* TextureManager::Insert(int group, const std::string& name, uint32_t flags)
{
    return groups_[group].textures.emplace_back(GetRenderDevice()->CreateTexture(name, flags)).get();
}

Texture* TextureManager::GetTexture(int group, const std::string& name, uint32_t flags)
{
    for (const std::string& folder : searchDirs_)
    {
        if (folder.empty())
            continue;
        const std::string candidate = folder + FileNameFromPath(name, true);
        if (Texture* known = Find(group, candidate))
            return known;
        if (FileExists(candidate))
            return Insert(group, candidate, flags);
    }

    const std::string ownName = ToLower(name);
    if (Texture* known = Find(group, ownName))
        return known;
    if (!FileExists(ownName))
    {
        std::string places;
        for (const std::string& folder : searchDirs_)
            if (!folder.empty())
                places += (places.empty() ? "\nIt could also be in " : " or ") + folder;
        FatalError("Cannot find texture %s%s", ownName.c_str(), places.c_str());
    }
    groups_[group].sorted = false;
    return Insert(group, ownName, flags);
}

void TextureManager::Load(Texture& texture)
{
    if (IsPending(texture))
        GetRenderDevice()->LoadTexture(texture.shared_from_this(), texture.name, texture.flags);
}

void TextureManager::LoadNextPending(int group)
{
    auto& [textures, sorted] = groups_[group];
    if (!sorted)
        std::ranges::stable_sort(textures, {},
                                 [](const TextureRef& texture) { return ToLower(texture->name); });
    sorted = true;

    const auto pending =
        std::ranges::find_if(textures, [](const TextureRef& texture) { return IsPending(*texture); });
    if (pending != textures.end())
        Load(**pending);
}

void TextureManager::ReleaseGroup(int group)
{
    groups_[group] = {};
}
