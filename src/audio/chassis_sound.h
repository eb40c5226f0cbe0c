#pragma once

#include "audio/race_sound.h"

#include <array>
#include <string>
#include <utility>
#include <vector>

// The body of the player's car: it hums with the road, splashes into water, and thuds when a tyre moves onto
// another surface. Some surfaces, such as gravel and kerbs, rattle all the time.
class ChassisSound
{
public:
    static constexpr int kWheels = 4;

    struct Input
    {
        Vector3 position, velocity;
        std::array<int, kWheels> surfaces{}; // below each wheel, from 1; 0 for none
        std::array<bool, kWheels> touches{};
        float resonance = 0.0f;   // of the surface
        float suspension = 0.0f;  // N, average of the springs
        float spinRate = 0.0f;    // rad/s, average of the wheels
        float waterHeight = 1.0f; // clearance of the lowest wheel; wet below 0
    };

    void Load(const std::string& file);
    void Start();
    void Stop();
    void Update(const Input& input, int frameMs);

    bool IsInWater() const { return run_.inWater; }
    // A force-feedback jolt from the ground, up to 255; 0 until the next one.
    int TakeJolt() { return std::exchange(run_.jolt, 0); }
    // How loud the thud is when a tyre moves from one surface to the other.
    float GetImpulseGain(int from, int to) const;

private:
    struct Impulse
    {
        int sample = 0;
        float hardness = 0.0f, gain = 0.0f;
        float gainRandom = 0.0f, pitchRandom = 0.0f;
    };
    struct Rattle
    {
        std::vector<int> samples{};
        int surface = 0;
        float interval = 0.0f, timeRandom = 0.0f; // ms
        float syncSpeed = 1.0f;                   // m/s, or rad/s of the wheels
        float gain = 0.0f, gainRandom = 0.0f, pitchRandom = 0.0f;
        float suspensionWeight = 0.0f;
        bool followsWheels = false;
    };
    struct Run
    {
        std::array<int, kWheels> surfaces{};
        bool inWater = false;
        int rattleMs = 0;
        int jolt = 0;
        float resonance = 0.0f, suspension = 0.0f;
    };

    void CheckWater(const Input& input, float speed);
    void Knock(const Input& input, float speed);
    void Hum(const Input& input, float speed, int frameMs);
    void PlayRattle(const Rattle& rattle, const Input& input, float speed);
    const Impulse* FindImpulse(int surface) const;

    int resonanceSample_ = 0, waterSample_ = 0, splashSample_ = 0;
    float resonanceSpeed_ = 1.0f, splashSpeed_ = 1.0f; // m/s at full volume
    float impulseSpeed_ = 1.0f;
    std::vector<Impulse> impulses_; // by surface, from 1
    std::vector<Rattle> rattles_;

    KeptSound hum_;
    bool started_ = false;
    Run run_;
};
