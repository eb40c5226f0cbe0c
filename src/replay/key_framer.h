#pragma once

#include "core/exported.h"
#include "replay/car_key_frame.h"
#include "replay/key_tape.h"

#include <cstdint>

class Car;

// Records a car, and drives it as it was recorded. Five keys a second are enough while it drives
// alone: it goes on a curve through them. What hits it is simulated anew, and its way then bends
// back to the recorded one.
class KeyFramer
{
public:
    // The room of all cars and drivers of a race, for so many seconds each.
    EXPORTED static void InitMemoryPool(int carBuffers, int carSeconds, int ragdollBuffers,
                                        int ragdollSeconds);
    EXPORTED static void DeinitMemoryPool();

    void BeginRecording(const Car& car);
    void BeginPlaying();

    // Right before the car's step, with its clock in ms.
    void Record(Car& car, int32_t time);
    void Play(Car& car, int32_t time);

    KeyTape<CarKeyFrame> tape;

private:
    bool MustKeep(const CarKeyFrame& now) const;
    void Keep(const CarKeyFrame& key);
    void Reach(Car& car, const CarKeyFrame& key);
    void DriveBetween(Car& car, int32_t time) const;

    // While it records the moment before, and its last key; while it plays the keys around the present.
    CarKeyFrame from_, to_;
    int32_t nextKeyTime_ = 0, contactKeyTime_ = 0;
    int resets_ = 0; // of the car
    KeyTape<CarKeyFrame>::Reader reader_;
    bool isAtEnd_ = false;
};
