#pragma once

#include "vehicle/car_model.h"
#include "world/car_light_flare.h"

#include <array>
#include <deque>
#include <span>
#include <string>

class ScriptValueRef;

// A lamp and its glow.
struct CarLight
{
    enum Toggle
    {
        ALWAYS_LIT,
        BRAKE_LIGHT,
        REVERSE_LIGHT,
    };

    std::span<const CarLightFlare> Flares() const { return {flares.data(), static_cast<size_t>(flareCount)}; }

    const CrashVertex* crashVertex = nullptr; // moves with this dented metal
    Vector3 position;
    Vector2 damageSpeed; // no effect
    Material* material = nullptr;
    Texture* normalTexture = nullptr;
    bool isIntact = true;
    int flareCount = 0;
    std::array<CarLightFlare, 4> flares;
    std::array<int, 4> toggles{};
};

class CarLights
{
public:
    // Does nothing if the car has no lights.ini.
    void Load(const std::string& folder, CarModel& model, const CrashGroup* body);

    // Once a frame. `gear` is -1 in reverse.
    void Update(float brake, int gear);
    void BreakDented(); // the ones in crushed metal
    void Repair();

    std::deque<CarLight> all; // stable addresses: flares point here

private:
    void ReadLight(const ScriptValueRef& table, CarModel& model, const CrashGroup* body);
    void UseAsLamp(CarLight& light, bool isInFront) const;
    static CarLightFlare ReadFlare(const ScriptValueRef& table, const CarModel& model);

    Texture* damaged_ = nullptr;
    Texture* glow_ = nullptr;
    Texture* glowLit_ = nullptr;
};
