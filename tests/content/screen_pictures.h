#pragma once

#include "app/translator.h"
#include "support/device.h"
#include "support/game_world.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

// Screenshots of the menus on both screen shapes; the narrower one has the longer texts.
struct ScreenLook
{
    const char* name;
    int width, height, language;
};

inline const auto kBothShapes =
    testing::Values(ScreenLook{"4x3", 1024, 768, 1}, ScreenLook{"16x9", 1280, 720, 0});

inline std::string NameOfShape(const testing::TestParamInfo<ScreenLook>& info)
{
    return std::string("At") + info.param.name;
}

// The whole game; saves its screens as pictures/KIND_name_4x3.png.
class ScreenPictures : public testing::TestWithParam<ScreenLook>
{
protected:
    explicit ScreenPictures(std::string kind, const GameWorldExtras& extras = {})
        : kind_(std::move(kind)), device_(GetParam().width, GetParam().height)
    {
        device_.LoadShaders();
        device_.FillImages(false);
        world_.emplace(GameWorld::WHOLE, extras);
        Translator::Open(GetParam().language);
    }

    // Waits until nothing on the screen moves.
    void Save(const std::string& name)
    {
        Run(115);
        device_.SavePng("pictures/" + kind_ + "_" + name + "_" + GetParam().name + ".png",
                        [this] { Run(5); });
    }
    void Run(int passes)
    {
        for (; passes > 0; --passes)
            world_->RunPass();
    }

private:
    const std::string kind_;
    TestDevice device_;

protected:
    std::optional<GameWorld> world_;
};
