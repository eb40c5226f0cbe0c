#pragma once

#include "audio/sound_channel_group.h"

#include <array>
#include <string>
#include <vector>

// The sound of tyres rolling and sliding on each surface.
class SurfaceSound
{
public:
    static constexpr int kWheels = 4, kMostSurfaces = 13;

    struct Wheel
    {
        int surface = 0;           // numbered from 1 as in the data; 0 for none
        float load = 0.0f;         // N
        float rollingSpeed = 0.0f; // m/s, of the tread
        float slip = 0.0f;         // m/s; positive when the wheel spins
        float lateralSlip = 0.0f;  // m/s
    };

    void Load(const std::string& file);
    void Start();
    void Stop() { loops_.Stop(); }
    void Update(const std::array<Wheel, kWheels>& wheels, int frameMs);

    // How much the surface makes the body hum.
    float GetResonance(int surface) const;
    float GetPitch() const { return pitch_; }
    const SoundChannelGroup& Loops() const { return loops_; }

    Vector3 position, velocity;
    float volume = 1.0f;

private:
    struct Surface
    {
        float smooth = 0.0f; // fraction per frame
        float resonance = 0.0f;
        Vector2 volumeFade; // m/s, from silence to full volume
        Vector2 slideFade;  // m/s, from rolling to sliding
        float rollGain = 0.0f, slideGain = 0.0f;
    };
    // What the tyres do on one surface.
    struct Motion
    {
        float slide = 0.0f, roll = 0.0f; // m/s
        float share = 0.0f;              // fraction of the car's load
    };

    void Mix(int surface, const Motion& motion, int frameMs);
    void UpdatePitch();

    std::vector<Surface> surfaces_;
    std::array<Motion, kMostSurfaces> smoothed_{};
    std::array<float, 2 * kMostSurfaces> targets_{};
    float nominalSpeed_ = 1.0f, pitchScale_ = 0.0f; // m/s at which loops play at their own pitch
    float minPitch_ = 1.0f, maxPitch_ = 1.0f;
    float pitch_ = 1.0f;
    SoundChannelGroup loops_{2};
};
