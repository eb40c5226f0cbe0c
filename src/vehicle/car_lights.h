#pragma once

#include "vehicle/car_model.h"
#include "world/car_light_flare.h"

#include <array>
#include <deque>
#include <span>
#include <string>

class ScriptValueRef;

// A lamp, with what shines on it.
struct CarLight
{
    enum Toggle
    {
        ALWAYS_LIT,
        BRAKE_LIGHT,
        REVERSE_LIGHT,
    };

    std::span<const CarLightFlare> Flares() const { return {flares.data(), static_cast<size_t>(flareCount)}; }

    const CrashVertex* crashVertex = nullptr; // the metal around it, which takes it along
    Vector3 position;
    Vector2 damageSpeed;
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
    // Nothing when the car's folder has no lights.ini.
    void Load(const std::string& folder, CarModel& model, const CrashGroup* body);

    // For each picture. The gear is -1 in reverse.
    void Update(float brake, int gear);
    void BreakDented(); // those in crushed metal
    void Repair();

    std::deque<CarLight> all; // flares keep their places

private:
    void ReadLight(const ScriptValueRef& table, CarModel& model, const CrashGroup* body);
    void UseAsLamp(CarLight& light, bool isInFront) const;
    static CarLightFlare ReadFlare(const ScriptValueRef& table, const CarModel& model);

    Texture* damaged_ = nullptr;
    Texture* glow_ = nullptr;
    Texture* glowLit_ = nullptr;
};
