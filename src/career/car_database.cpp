#include "career/car_database.h"

#include "career/garage.h"
#include "core/fatal_error.h"
#include "core/format_text.h"
#include "core/property_db.h"
#include "core/use_counted.h"
#include "vehicle/car_params.h"

#include <algorithm>
#include <charconv>

namespace
{
UseCounted<CarDatabase> carDatabase;

void Include(auto& range, float value)
{
    range.lowest = std::min(range.lowest, value);
    range.highest = std::max(range.highest, value);
}
} // namespace

void AcquireCarDatabase(Garage& garage)
{
    carDatabase.Acquire();
    carDatabase.Get()->Load(garage);
}

void ReleaseCarDatabase()
{
    carDatabase.Release();
}

CarDatabase* GetCarDatabase()
{
    return carDatabase.Get();
}

int CarDatabase::NumberInPath(std::string_view dataPath)
{
    const std::string_view folder = dataPath.substr(0, dataPath.size() - 1);
    const size_t digits = folder.find_last_not_of("0123456789") + 1; // 0 if all characters are digits
    int number = 0;
    std::from_chars(folder.data() + digits, folder.data() + folder.size(), number);
    return number;
}

void CarDatabase::Load(Garage& garage)
{
    PropertyDb* root = PropertyDb::GetRoot();
    for (const char* table : {"Data.Cars", "Data.Parts", "Data.Upgrades", "Rallion2"})
        root->GetTable(table);
    PropertyDb* cars = root->GetTable("Rallion2.Cars");

    numbers_.clear();
    const int count = cars->HasProperty("Car") ? cars->GetPropertyArraySize("Car") : 0;
    for (int i = 0; i < count; ++i)
    {
        PropertyDb* car = cars->GetTableRef("Car", i);
        if (!car)
            FatalError("Rallion2.Cars: entry %d of Car names no table", i);
        const std::string path = car->GetString("DataPath");
        if (path.size() < 2)
            FatalError("%s: expected a DataPath like \"data/cars/car_1/\", got \"%s\"",
                       car->GetFullPath().c_str(), path.c_str());
        numbers_.push_back(NumberInPath(path));
    }
    garage.LoadUpgradeCatalogue();
    ComputeRatingRanges(garage);
}

int CarDatabase::GetIndex(int number) const
{
    // If two cars share a number, the last one counts.
    const auto found = std::find(numbers_.rbegin(), numbers_.rend(), number);
    return static_cast<int>(numbers_.rend() - found) - 1;
}

std::string CarDatabase::TablePath(int index)
{
    return FormatText("Rallion2.Cars.Car[%d]", index);
}

void CarDatabase::ComputeRatingRanges(const Garage& garage)
{
    Range steps{99999.0f, 0.0f};
    for (int index = 0; index < static_cast<int>(numbers_.size()); ++index)
    {
        const int carClass = garage.GetCarClass(index);
        if (carClass == STUNTCAR_CLASS || carClass == FUNNYCAR_CLASS)
            continue;

        PropertyDb* car = PropertyDb::GetRoot()->GetTable(TablePath(index));
        const auto includePair = [car](Range& range, const char* key)
        {
            // Either end may be the lower one: upgrades make a car stronger but lighter.
            const Vector2 pair = car->GetVector2(key);
            Include(range, pair.x);
            Include(range, pair.y);
        };
        includePair(durability_, "Durability");
        includePair(mass_, "Mass");
        includePair(handling_, "SubjectiveHandling");

        const CarParams stock(index, garage.GetUpgradeModifiers(index, 0.0f));
        const CarParams best(index, garage.GetUpgradeModifiers(index, 1.0f));
        const auto [slowRpm, fastRpm] = std::minmax({stock.engine.MaxRpm(), best.engine.MaxRpm()});
        const auto [longRatio, shortRatio] =
            std::minmax({stock.transmission.TopGearRatio(), best.transmission.TopGearRatio()});
        const float radius = stock.DrivenTires().radius;
        topSpeed_.lowest =
            std::min(topSpeed_.lowest, CarParams::TopSpeedAt(slowRpm, shortRatio, radius, stock.speedLimit));
        topSpeed_.highest =
            std::max(topSpeed_.highest, CarParams::TopSpeedAt(fastRpm, longRatio, radius, best.speedLimit));
        for (const CarParams* params : {&stock, &best})
        {
            Include(nitro_, params->engine.nitroAcceleration);
            Include(steps, static_cast<float>(params->AccelerationSteps()));
        }
    }
    // seconds, with a small margin at both ends
    acceleration_ = {steps.lowest * 0.009f, steps.highest * 0.011f};
}

CarRatings CarDatabase::ComputePerformanceRatings(int index, const UpgradeModifiers& modifiers) const
{
    if (index < 0 || index >= static_cast<int>(numbers_.size()))
        return {};
    const CarParams car(index, modifiers);
    const float seconds = static_cast<float>(car.AccelerationSteps()) * 0.01f;
    CarRatings ratings;
    ratings.topSpeed = topSpeed_.Place(car.TopSpeed());
    if (acceleration_.highest > acceleration_.lowest)
        ratings.acceleration = 1.0f - std::clamp(acceleration_.Place(seconds), 0.0f, 1.0f);
    ratings.handling = handling_.Place(car.subjectiveHandling);
    ratings.strength = durability_.Place(car.durability);
    ratings.weight = mass_.Place(car.mass);
    ratings.nitro = nitro_.Place(car.engine.nitroAcceleration);
    return ratings;
}
