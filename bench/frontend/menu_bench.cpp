#include "game/game_world.h"
#include "render/bare_opengl.h"
#include "support/loaded_files.h"
#include "support/row.h"

#include <array>
#include <optional>
#include <vector>

namespace
{
// Notes what a menu draws, so that it can be drawn again by itself.
class NotingDevice : public KDX9Device
{
public:
    void SetSpriteMaterial(Material* material) override
    {
        material_ = material;
        KDX9Device::SetSpriteMaterial(material);
    }
    int AddQuad(const SpriteVertex (&vertices)[4]) override
    {
        if (isNoting)
            quads_.push_back({material_, std::to_array(vertices)});
        return KDX9Device::AddQuad(vertices);
    }
    int AddSprite(const SpriteRect& sprite) override
    {
        if (isNoting)
            sprites_.push_back({material_, sprite});
        return KDX9Device::AddSprite(sprite);
    }

    void DrawNotes()
    {
        Clear(0, 1.0f, CLEAR_COLOUR);
        BeginScene(0.0f);
        Begin2D();
        for (const auto& [material, vertices] : quads_)
        {
            KDX9Device::SetSpriteMaterial(material);
            KDX9Device::AddQuad({vertices[0], vertices[1], vertices[2], vertices[3]});
        }
        for (const auto& [material, sprite] : sprites_)
        {
            KDX9Device::SetSpriteMaterial(material);
            KDX9Device::AddSprite(sprite);
        }
        End2D();
        EndScene();
        Present();
        glFinish();
    }

    bool isNoting = false;

private:
    Material* material_ = nullptr;
    std::vector<std::pair<Material*, std::array<SpriteVertex, 4>>> quads_;
    std::vector<std::pair<Material*, SpriteRect>> sprites_;
};

// A whole picture of the menus, with all that they do for it, beside its quads alone.
class Sheet
{
public:
    Sheet()
    {
        OpenBenchDevice(device_, 1280, 720);
        world_.emplace(GameWorld::WHOLE);
        world_->Menu("SingleEvent");
        for (int pass = 0; pass < 100; ++pass) // until nothing moves
            world_->RunPass();
        device_.isNoting = true;
        world_->RunPass();
        device_.isNoting = false;
    }

    void Run()
    {
        world_->RunPass();
        glFinish();
    }
    void DrawQuads() { device_.DrawNotes(); }

private:
    NotingDevice device_;
    std::optional<GameWorld> world_;
};

const BenchRegistration
    frame({"menu-frame", []
           {
               const auto sheet = std::make_shared<Sheet>();
               return BenchRow::Sides{[sheet] { sheet->Run(); }, [sheet] { sheet->DrawQuads(); }};
           }});
} // namespace

// From a race that has faded out to the first picture of the menu that comes after it.

namespace
{
class Return
{
public:
    void Race()
    {
        if (world_.flow->race)
            return;
        world_.Next() = {.mode = GM_SINGLE_RACE, .level = GameWorld::kRace, .laps = 3, .menuData = 2};
        world_.EnterRace();
        world_.Post({.id = EVENT_MENU_BEGIN});
        world_.RunPass(); // it begins to fade
    }
    void Enter()
    {
        world_.Post({.id = EVENT_RACE_CLOSED});
        world_.RunPass();
        world_.RunPass();
        glFinish();
    }

private:
    std::unique_ptr<KDX9Device> device_ = OpenBenchDevice();
    GameWorld world_{GameWorld::WHOLE};
};

const BenchRegistration menu({"enter-menu", []
                              {
                                  const auto back = std::make_shared<Return>();
                                  back->Race();
                                  const auto files = std::make_shared<LoadedFiles>([back] { back->Enter(); });
                                  back->Race();
                                  return BenchRow::Sides{[back] { back->Enter(); },
                                                         [files] { files->Read(); },
                                                         [back] { back->Race(); }};
                              }});
} // namespace
