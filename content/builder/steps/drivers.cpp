// The drivers, in their cars or in the air: bodies, clothes, and poses at the wheel.
#include "art/overalls.h"
#include "art/style.h"
#include "builder/data_set.h"
#include "shapes/figure_motion.h"
#include "shapes/figure_skin.h"

#include <string>

namespace
{
Bytes Model(const FigureLook& look, const Figure& figure)
{
    constexpr uint32_t kSkinned = 20; // index in the shader list
    ModelSource model;
    model.materials = {{.name = "driver", .shader = kSkinned}};
    model.surfaces = {MakeSkin(look, figure)};
    model.nodes = {{"driver", {}, {{0}}}};
    return WriteModel(model);
}
} // namespace

void MakeFiles(DataSet& files)
{
    const std::pair<std::string, FigureLook> looks[] = {
        {"male", {}},
        {"female", {.height = 1.7f, .shoulders = 0.88f, .waist = 0.86f, .hips = 1.04f, .hasPonytail = true}},
    };
    for (const auto& [name, look] : looks)
    {
        const Figure figure(look.height);
        files.Add("data/drivers/" + name + ".ini", ToBytes(RagdollScript(figure)));
        files.Add("data/drivers/interior/" + name + "_hands_1.ksa",
                  WriteAnimation(SteeringAnimation(figure)));
        const std::string body = "data/drivers/ragdoll/" + name, dummy = "data/drivers/ragdoll/ctd_" + name;
        files.Add(body + ".kgm", Model(look, figure));
        FigureLook bald = look;
        bald.hasPonytail = false;
        files.Add(dummy + ".kgm", Model(bald, figure));
        for (size_t i = 0; i < style::kDrivers.size(); ++i)
        {
            const std::string skin = "_" + std::to_string(i + 1) + ".tga";
            files.Add(body + skin,
                      ToTga(Overalls({style::kDrivers[i], static_cast<int>(i + 1), name == "male"})));
            files.Add(dummy + skin, ToTga(DummySkin(style::kDrivers[i])));
        }
    }
    Canvas shadow(64, 64, 64);
    shadow.Fill(Circle({0.5f, 0.5f}, 0.4f), style::kInk, 0.8f);
    shadow.Blur(0.08f);
    files.Add("data/drivers/ragdoll/shadow.tga", ToTga(shadow));
}
