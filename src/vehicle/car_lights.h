#pragma once

#include "vehicle/car_model.h"
#include "world/car_light_flare.h"

#include <array>
#include <deque>

// A lamp with what shines on it.
struct CarLight
{
    enum Toggle
    {
        ALWAYS_LIT,
        BRAKE_LIGHT,
        REVERSE_LIGHT,
    };

    const CrashVertex* crashVertex = nullptr; // the metal around it, which takes it along
    Vector3 position;
    Vector2 damageSpeed;
    Material* material = nullptr;
    Texture* normalTexture = nullptr;
    bool isIntact = true;
    int flareCount = 0; // at most 4
    std::array<int, 4> toggles{};
    std::array<CarLightFlare, 4> flares;
};

class CarLights
{
public:
    // Nothing when the car's folder has no lights.ini.
    void Load(const std::string& folder, CarModel& model, const CrashGroup* body);

    void Update(float brake, int gear); // for each picture
    int BreakDented();                  // those in crushed metal; says how many broke now
    void Repair();

    std::deque<CarLight> all;

private:
    Texture* damagedTexture_ = nullptr;
    Texture* glow_ = nullptr;
    Texture* glowLit_ = nullptr;
};
