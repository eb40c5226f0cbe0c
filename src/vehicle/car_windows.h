#pragma once

#include "vehicle/car_model.h"

#include <array>

// The glass of a car: one slot each for the front, the rear, the left and the right.
class CarWindows
{
public:
    struct Slot
    {
        Material* material = nullptr; // none: the car has no such window
        Texture* normalTexture = nullptr;
        bool isBroken = false;
        const CrashMesh* crashMesh = nullptr; // the glass as it dents
    };

    // Looks for them in a car that is loaded.
    void Find(CarModel& model, const CrashGroup* body, const CarParts& parts);

    bool Break(int slot); // false when it was broken already
    bool IsDented(int slot) const { return slots[slot].crashMesh && slots[slot].crashMesh->isDamaged; }
    void Repair();
    // Gives the glass the shader and the blend mode of whole or broken windows.
    void UpdateMaterials();

    std::array<Slot, 4> slots;

private:
    void Match(const CrashGroup* group);

    Texture* damaged_ = nullptr;
};
