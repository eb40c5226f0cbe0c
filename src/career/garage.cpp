#include "career/garage.h"

#include "core/property_db.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace
{
struct ClassName
{
    std::string_view table; // parent of the car's table
    CarClass carClass;
    int aiClass;
};

constexpr ClassName kClassNames[] = {
    {"Beginner", CARCLASS_BEGINNER, 1},
    {"Amateur", CARCLASS_AMATEUR, 2},
    {"Professional", CARCLASS_PROFESSIONAL, 3},
    {"Stunt", STUNTCAR_CLASS, 1},
    {"Bonus", FUNNYCAR_CLASS, 1},
};

constexpr ClassName kNoClass{"", CARCLASS_NONE, 0};

const ClassName& ClassOf(PropertyDb* car)
{
    const std::string_view holder = car->GetParent()->GetName();
    const auto found = std::ranges::find(kClassNames, holder, &ClassName::table);
    return found == std::end(kClassNames) ? kNoClass : *found;
}

int IntOrZero(PropertyDb* table, const char* key)
{
    return table->HasProperty(key) ? table->GetInt(key) : 0;
}

using UpgradeBits = std::array<uint8_t, Garage::kMaxUpgrades / 8>;

bool HasBit(const UpgradeBits& bits, int upgrade)
{
    return upgrade >= 0 && upgrade < Garage::kMaxUpgrades && (bits[upgrade / 8] >> upgrade % 8 & 1) != 0;
}

PropertyDb* Cars()
{
    return PropertyDb::GetRoot()->GetTable("Rallion2.Cars");
}
} // namespace

// The sums of all upgrade effects for each quality: of the fitted upgrades, and the range of what is
// possible.
struct Garage::EffectSums
{
    std::array<float, kNumUpgradeModifiers> totals{}, lowest{}, highest{};

    void Add(const Upgrade& upgrade, bool fitted, bool inRange)
    {
        for (int key = 0; key < kNumUpgradeModifiers; ++key)
        {
            const float effect = static_cast<float>(upgrade.effects[key]);
            if (inRange)
                (effect < 0.0f ? lowest : highest)[key] += effect;
            if (fitted)
                totals[key] += effect;
        }
    }

    UpgradeModifiers Normalised(float stage) const
    {
        UpgradeModifiers modifiers{};
        for (int key = 0; key < kNumUpgradeModifiers; ++key)
            if (const float range = highest[key] - lowest[key]; range > 0.0f)
                modifiers[key] = (stage * totals[key] - lowest[key]) / range;
        return modifiers;
    }
};

Garage::Garage()
{
    PropertyDb* cars = Cars();
    const int count = cars->HasProperty("Car") ? cars->GetPropertyArraySize("Car") : 0;
    for (int i = 0; i < count; ++i)
    {
        PropertyDb* car = cars->GetTableRef("Car", i);
        const ClassName& known = car ? ClassOf(car) : kNoClass;
        const int aiClass = car && car->HasProperty("Class") ? car->GetInt("Class") : known.aiClass;
        kinds_.push_back({static_cast<uint8_t>(known.carClass), static_cast<uint8_t>(aiClass), {}});
    }
    Reset();
}

void Garage::Reset()
{
    entries.assign(kinds_.size(), {});
    totals = {};
    for (int careerClass = 1; careerClass <= 3; ++careerClass)
        UnlockInitialGarage(careerClass);
}

void Garage::UnlockInitialGarage(int careerClass)
{
    for (const uint8_t car : initialGarage[careerClass - 1])
        SetCarLocked(car, false);
}

void Garage::LoadUpgradeCatalogue()
{
    PropertyDb* root = PropertyDb::GetRoot();
    PropertyDb* upgrades = root->GetTable("Rallion2.Upgrades");
    const int count = upgrades->HasProperty("Upgrade") ? upgrades->GetPropertyArraySize("Upgrade") : 0;
    catalogue_.assign(std::min(count, kMaxUpgrades), {});
    for (int u = 0; u < static_cast<int>(catalogue_.size()); ++u)
        if (PropertyDb* table = upgrades->GetTableRef("Upgrade", u))
        {
            Upgrade& upgrade = catalogue_[u];
            upgrade = {true, IntOrZero(table, "Group"), IntOrZero(table, "Level"), {}};
            for (int key = 0; key < kNumUpgradeModifiers; ++key)
                upgrade.effects[key] = IntOrZero(table, kUpgradeModifierKeys[key]);
        }

    for (int car = 0; car < GetNumCars(); ++car)
    {
        PropertyDb* table = Cars()->GetTableRef("Car", car);
        const size_t size = table->GetPropertySize("Upgrades");
        UpgradeBits& available = kinds_[car].available;
        available.fill(0);
        std::memcpy(available.data(), table->GetDataPointer("Upgrades"), std::min(size, available.size()));
    }
}

int Garage::GetNumFunnyCars() const
{
    return static_cast<int>(std::ranges::count(kinds_, FUNNYCAR_CLASS, &CarKind::carClass));
}

int Garage::GetFunnyCar(int n) const
{
    for (int car = 0; car < GetNumCars(); ++car)
        if (kinds_[car].carClass == FUNNYCAR_CLASS && n-- == 0)
            return car;
    return -1;
}

int Garage::GetCarClass(int car) const
{
    return IsCar(car) ? kinds_[car].carClass : 0;
}

int Garage::GetCarAIClass(int car) const
{
    return IsCar(car) ? kinds_[car].aiClass : 0;
}

int Garage::GetCarValue(int car) const
{
    PropertyDb* table = IsCar(car) ? Cars()->GetTableRef("Car", car) : nullptr;
    return table ? IntOrZero(table, "Price") : 0;
}

bool Garage::HasCarFromClass(int carClass) const
{
    for (int car = 0; car < GetNumCars(); ++car)
        if (entries[car].purchased && kinds_[car].carClass == carClass)
            return true;
    return false;
}

bool Garage::IsCarLocked(int car) const
{
    return IsCar(car) && entries[car].locked != 0;
}

void Garage::SetCarLocked(int car, bool locked)
{
    if (!IsCar(car))
        return;
    if (entries[car].locked && !locked)
        ++totals.carsUnlocked;
    entries[car].locked = locked;
}

bool Garage::IsCarPurchased(int car) const
{
    return IsCar(car) && entries[car].purchased != 0;
}

void Garage::SetCarPurchased(int car, bool purchased)
{
    if (!IsCar(car))
        return;
    CarEntry& entry = entries[car];
    if (purchased && !entry.purchased)
        ++totals.carsOwned;
    if (!purchased && entry.purchased)
    {
        entry.fitted.fill(0);
        entry.upgradesValue = 0;
    }
    entry.purchased = purchased;
}

int Garage::GetNumCarsPurchased() const
{
    return static_cast<int>(
        std::ranges::count_if(entries, [](const CarEntry& e) { return e.purchased != 0; }));
}

bool Garage::IsCarUpgraded(int car, int upgrade) const
{
    return IsCar(car) && HasBit(entries[car].fitted, upgrade);
}

void Garage::SetCarUpgraded(int car, int upgrade, bool fitted)
{
    if (!IsCar(car) || upgrade < 0 || upgrade >= kMaxUpgrades)
        return;
    uint8_t& byte = entries[car].fitted[upgrade / 8];
    const uint8_t bit = static_cast<uint8_t>(1 << upgrade % 8);
    byte = fitted ? byte | bit : byte & ~bit;
}

bool Garage::IsCarUpgradeAvailable(int car, int upgrade) const
{
    return IsCar(car) && HasBit(kinds_[car].available, upgrade);
}

int Garage::GetMaxUpgradeGroupLevel(int car, int group, bool anyAvailable) const
{
    int highest = -1;
    if (group == 0)
        return highest;
    for (int u = 0; u < static_cast<int>(catalogue_.size()); ++u)
        if (catalogue_[u].group == group && IsCarUpgradeAvailable(car, u) &&
            (anyAvailable || IsCarUpgraded(car, u)))
            highest = std::max(highest, catalogue_[u].level);
    return highest;
}

bool Garage::IsUpgradeDisabled(int car, int upgrade) const
{
    if (upgrade < 0 || upgrade >= static_cast<int>(catalogue_.size()) || !catalogue_[upgrade].exists)
        return true;
    const Upgrade& known = catalogue_[upgrade];
    return known.group != 0 && known.level < GetMaxUpgradeGroupLevel(car, known.group, false);
}

UpgradeModifiers Garage::GetProfileUpgradeModifiers(int car) const
{
    EffectSums sums;
    for (int u = 0; u < static_cast<int>(catalogue_.size()); ++u)
    {
        const Upgrade& upgrade = catalogue_[u];
        if (!upgrade.exists || !IsCarUpgradeAvailable(car, u) || IsUpgradeDisabled(car, u))
            continue;
        const bool top =
            upgrade.group == 0 || upgrade.level == GetMaxUpgradeGroupLevel(car, upgrade.group, true);
        sums.Add(upgrade, IsCarUpgraded(car, u), top);
    }
    return sums.Normalised(1.0f);
}

UpgradeModifiers Garage::GetUpgradeModifiers(int car, float stage) const
{
    EffectSums sums;
    for (int u = 0; u < static_cast<int>(catalogue_.size()); ++u)
    {
        const Upgrade& upgrade = catalogue_[u];
        const bool top =
            upgrade.group == 0 || upgrade.level == GetMaxUpgradeGroupLevel(car, upgrade.group, true);
        if (upgrade.exists && IsCarUpgradeAvailable(car, u) && top)
            sums.Add(upgrade, true, true);
    }
    return sums.Normalised(stage);
}
