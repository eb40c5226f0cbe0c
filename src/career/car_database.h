#pragma once

#include "career/upgrade_modifiers.h"

#include <string>
#include <string_view>
#include <vector>

class Garage;

// The ratings the garage shows for a car, each between the worst and the best of all cars.
struct CarRatings
{
    float topSpeed = 0.0f;
    float acceleration = 0.0f;
    float handling = 0.0f;
    float strength = 0.0f;
    float weight = 0.0f;
    float nitro = 0.0f;
};

// The cars in the database. A car has an index, its position there from 0, and a number, taken from the name
// of its data folder.
class CarDatabase
{
public:
    // Checks the car and upgrade tables and computes the range of every rating.
    void Load(Garage& garage);

    int GetIndex(int number) const;          // -1 if no car has it
    static std::string TablePath(int index); // in the property database

    CarRatings ComputePerformanceRatings(int index, const UpgradeModifiers& modifiers) const;

    // The digits before the last separator of "data/cars/car_12/".
    static int NumberInPath(std::string_view dataPath);

private:
    void ComputeRatingRanges(const Garage& garage);

    struct Range
    {
        float lowest, highest;
        float Place(float value) const
        {
            return highest > lowest ? (value - lowest) / (highest - lowest) : 0.0f;
        }
    };

    std::vector<int> numbers_; // by index
    Range durability_{1.0f, 0.0f}, mass_{1e6f, 0.0f}, nitro_{1e6f, 0.0f}, topSpeed_{1e6f, 0.0f},
        acceleration_{1e6f, 0.0f}, handling_{1.0f, 0.0f};
};

// Each acquire loads the database again.
void AcquireCarDatabase(Garage& garage);
void ReleaseCarDatabase();
CarDatabase* GetCarDatabase();
