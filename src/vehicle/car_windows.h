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

    void Find(CarModel& model, const CrashGroup* body, const CarParts& parts);

    bool Break(int slot); // false when it was broken already
    void Repair();
    // Gives each window the shader of whole or broken glass.
    void UpdateMaterials();

    std::array<Slot, 4> slots;

private:
    Texture* damagedTexture_ = nullptr;
};
