#pragma once

#include "render/resources.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

enum TextureGroup
{
    TEXTURES_FRONT_END = 0,
    TEXTURES_TRACK = 1,
    TEXTURES_CARS = 2,
    TEXTURES_MENU_A = 14,
    TEXTURES_MENU_B = 15,
};

// Turns file names into shared textures, in 16 groups. What one part of the game has requested can thus be
// loaded behind a loading screen and released together. A texture's pixels are read by LoadNextPending, or
// when it is first drawn.
class TextureManager
{
public:
    static constexpr int kGroups = 16;

    // Folders that are searched before the file's own, by the last part of its name. "" clears one.
    void SetSearchDir(const std::string& folder) { searchDirs_[0] = FolderName(folder); }
    void SetSecondarySearchDir(const std::string& folder) { searchDirs_[1] = FolderName(folder); }

    // Flags are TextureFlags. Ends the program if the file does not exist. The group owns the texture.
    Texture* GetTexture(int group, const std::string& name, uint32_t flags);
    Texture* Find(int group, const std::string& name) const;
    int GetCount(int group) const { return static_cast<int>(groups_[group].textures.size()); }

    // Reads the texture's pixels, unless that has been tried before.
    static void Load(Texture& texture);
    // Loads one more texture of the group, in alphabetical order.
    void LoadNextPending(int group);
    void ReleaseGroup(int group);

    // Also true if only the .dds version exists.
    static bool FileExists(const std::string& name);

private:
    struct Group
    {
        std::vector<TextureRef> textures;
        bool sorted = false;
    };

    static std::string FolderName(const std::string& folder);
    Texture* Insert(int group, const std::string& name, uint32_t flags);

    std::string searchDirs_[2];
    std::array<Group, kGroups> groups_;
};

void AcquireTextureManager();
void ReleaseTextureManager();
TextureManager* GetTextureManager();
