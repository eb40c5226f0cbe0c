#include "vehicle/car_windows.h"

#include "core/path_name.h"
#include "render/render_device.h"

void CarWindows::Find(CarModel& model, const CrashGroup* body, const CarParts& parts)
{
    static constexpr std::pair<const char*, int> kNames[] = {
        {"windows", 0}, {"window_front", 0}, {"window_rear", 1}, {"window_left", 2}, {"window_right", 3}};
    damaged_ = model.materials.damagedWindows;
    for (Material& material : model.materials.all)
        for (const auto& [name, slot] : kNames)
            if (EqualsIgnoringCase(material.name, name))
                slots[slot] = {&material, material.textures[0]};
    Match(body);
    for (const auto& part : parts)
        Match(part->crashGroup);
}

void CarWindows::Match(const CrashGroup* group)
{
    if (!group)
        return;
    for (const auto& mesh : group->meshes)
        for (Slot& slot : slots)
            if (slot.material && slot.material == mesh->surface.material)
                slot.crashMesh = mesh.get();
}

bool CarWindows::Break(int index)
{
    Slot& slot = slots[index];
    if (slot.isBroken)
        return false;
    slot.isBroken = true;
    UpdateMaterials();
    return true;
}

void CarWindows::Repair()
{
    for (Slot& slot : slots)
        slot.isBroken = false;
    UpdateMaterials();
}

void CarWindows::UpdateMaterials()
{
    for (const Slot& slot : slots)
    {
        if (!slot.material)
            continue;
        slot.material->textures[0] = slot.isBroken ? damaged_ : slot.normalTexture;
        slot.material->shader =
            GetRenderDevice()->GetShader(slot.isBroken ? SHADER_BROKEN_WINDOW : SHADER_WINDOW);
        slot.material->blendMode = slot.isBroken ? BLEND_ALPHA : BLEND_ADD_AND_KEEP;
    }
}
