#pragma once

#include <cstdint>

// A hash with well-mixed bits, the same on every machine.
constexpr uint32_t HashBits(uint32_t value)
{
    value = (value ^ 61) ^ (value >> 16);
    value *= 9;
    value ^= value >> 4;
    value *= 0x27d4eb2d;
    value ^= value >> 15;
    return value * 0x9e3779b1 ^ value >> 13;
}

// From 0 to 1 for each pair of integers.
float RandomAt(int x, int y, uint32_t seed = 0);

// Smooth noise from 0 to 1, one bump per unit. A period makes it tile; 0 for none.
float Noise(float x, float y, int period = 0, uint32_t seed = 0);

// Fractal noise from 0 to 1. The period doubles with each octave.
float Clouds(float x, float y, int octaves, int period = 0, uint32_t seed = 0);
