#pragma once

constexpr float kDegree = 0.017453292f; // rad
constexpr float kRpm = 0.10471976f;     // rad/s
constexpr float kKmh = 3.6f;            // km/h in 1 m/s
constexpr int kGameStepMs = 10;         // the game advances in steps of this length
