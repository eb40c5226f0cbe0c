#include "core/file.h"
#include "render/texture_manager.h"
#include "support/counting_device.h"
#include "support/fatal.h"
#include "support/work_folder.h"

#include <gmock/gmock.h>

#include <fstream>

namespace
{
// Records what it is asked to load, and fails to load anything called "broken".
class LoadingDevice : public CountingDevice
{
public:
    TextureRef LoadTexture(TextureRef into, const std::string& name, uint32_t flags) override
    {
        loaded.push_back(name);
        into->loadTried = true;
        return name.find("broken") == std::string::npos ? CountingDevice::LoadTexture(into, name, flags)
                                                        : nullptr;
    }

    std::vector<std::string> loaded;
};

class TextureManagerTest : public testing::Test
{
protected:
    static void MakeFiles(std::initializer_list<const char*> paths)
    {
        for (const std::filesystem::path path : paths)
        {
            if (path.has_parent_path())
                std::filesystem::create_directories(path.parent_path());
            std::ofstream(path) << "image";
        }
    }
    std::string NameOf(const std::string& name) { return manager_.GetTexture(1, name, 0)->name; }

    WorkFolder folder_;
    LoadingDevice device_;
    TextureManager manager_;
};

TEST_F(TextureManagerTest, LooksIntoItsFoldersFirst)
{
    MakeFiles({"cars/red/body.tga", "cars/body.tga", "cars/glass.dds", "shared/body.tga", "shared/tire.tga"});
    manager_.SetSearchDir("Cars/Red");
    manager_.SetSecondarySearchDir("cars\\");
    EXPECT_EQ(NameOf("Shared/BODY.tga"), "cars/red/body.tga");
    EXPECT_EQ(NameOf("glass.tga"), "cars\\glass.tga"); // exists as glass.dds
    EXPECT_EQ(NameOf("Shared/Tire.tga"), "shared/tire.tga");
    manager_.SetSearchDir("");
    EXPECT_EQ(NameOf("shared/body.tga"), "cars\\body.tga");
    EXPECT_FATAL(NameOf("Shared/Roof.tga"), "Cannot find texture shared/roof.tga\nIt could also be in cars");
}

TEST_F(TextureManagerTest, SharesATextureWithinItsGroup)
{
    MakeFiles({"a.tga"});
    Texture* first = manager_.GetTexture(1, "a.tga", 6);
    EXPECT_EQ(manager_.GetTexture(1, "A.TGA", 6), first);
    EXPECT_NE(manager_.GetTexture(2, "a.tga", 6), first);
    EXPECT_EQ(manager_.GetCount(1), 1);
    manager_.ReleaseGroup(1);
    EXPECT_EQ(manager_.GetCount(1), 0);
    EXPECT_EQ(manager_.Find(2, "a.tga")->flags, 6u);
}

TEST_F(TextureManagerTest, LoadsInStepsAndSkipsBrokenFiles)
{
    MakeFiles({"a.tga", "broken.tga", "C.tga", "d.tga"});
    for (const char* name : {"d.tga", "C.tga", "broken.tga", "a.tga"})
        manager_.GetTexture(3, name, 0);
    for (int i = 0; i < 6; ++i)
        manager_.LoadNextPending(3);
    manager_.LoadNextPending(4);
    EXPECT_THAT(device_.loaded, testing::ElementsAre("a.tga", "broken.tga", "c.tga", "d.tga"));
}
} // namespace
