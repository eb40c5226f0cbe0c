#pragma once

#include "vehicle/car_model.h"

#include <array>

// A car's glass, with a slot each for front, rear, left and right.
class CarWindows
{
public:
    static constexpr int kWindscreen = 0;

    struct Slot
    {
        Material* material = nullptr; // null if the car has no such window
        Texture* normalTexture = nullptr;
        bool isBroken = false;
        const CrashMesh* crashMesh = nullptr; // the glass as dents move it
    };

    // Finds the windows of a loaded car.
    void Find(CarModel& model, const CrashGroup* body, const CarParts& parts);

    bool Break(int slot); // false if it was already broken
    bool IsDented(int slot) const { return slots[slot].crashMesh && slots[slot].crashMesh->isDamaged; }
    void Repair();
    // Sets the shader and blend mode for intact or broken glass.
    void UpdateMaterials();

    std::array<Slot, 4> slots;

private:
    void Match(const CrashGroup* group);

    Texture* damaged_ = nullptr;
};
