// Gives the shop's scripts access to the garage: Garage:GetCarClass(3) and so on.

#include "career/car_database.h"
#include "career/garage.h"
#include "career/script_flag.h"

#include <cmath>

namespace
{
using G = Garage;

// {topspeed, acceleration, handling, strength, weight, nitro}, each 0 to 1.
ScriptResults PushRatings(lua_State* state, int car, const UpgradeModifiers& modifiers)
{
    const ScriptValueRef table = ScriptState(state).NewTable();
    const CarRatings ratings = GetCarDatabase()->ComputePerformanceRatings(car, modifiers);
    table.SetFieldFloat("topspeed", ratings.topSpeed);
    table.SetFieldFloat("acceleration", ratings.acceleration);
    table.SetFieldFloat("handling", ratings.handling);
    table.SetFieldFloat("strength", ratings.strength);
    table.SetFieldFloat("weight", ratings.weight);
    table.SetFieldFloat("nitro", ratings.nitro);
    return {1};
}

ScriptResults GetPerformanceWithUpgrade(G& garage, lua_State* state, int car, int upgrade)
{
    const bool fitted = garage.IsCarUpgraded(car, upgrade);
    garage.SetCarUpgraded(car, upgrade, true);
    const UpgradeModifiers modifiers = garage.GetProfileUpgradeModifiers(car);
    garage.SetCarUpgraded(car, upgrade, fitted);
    return PushRatings(state, car, modifiers);
}

G::CarEntry* EntryOf(G& garage, int car)
{
    return car >= 0 && car < garage.GetNumCars() ? &garage.entries[car] : nullptr;
}

int AddUpgradesValue(G& garage, int car, int value)
{
    G::CarEntry* entry = EntryOf(garage, car);
    return entry ? entry->upgradesValue += value : 0;
}

const MethodTableEntry kMethods[] = {
    Method<&G::Reset>("Defaults"),
    Method<&G::GetNumCars>("GetNumCars"),
    Method<&G::GetNumFunnyCars>("GetNumFunnyCars"),
    Method<[](G&) { return G::kMaxUpgrades; }>("GetNumUpgrades"),
    Method<&G::GetCarClass>("GetCarClass"),
    Method<&G::GetCarAIClass>("GetCarAIClass"),
    Method<&G::GetFunnyCar>("GetFunnyCarCarIndex"),
    Method<&G::IsCarLocked>("IsCarLocked"),
    Method<&G::IsCarPurchased>("IsCarPurchased"),
    Method<[](G& g, int car) { return EntryOf(g, car) ? EntryOf(g, car)->skin : 0; }>("GetCarSkinIndex"),
    Method<&G::IsCarUpgraded>("IsCarUpgraded"),
    Method<&G::IsCarUpgradeAvailable>("IsCarUpgradeAvailable"),
    Method<&G::IsUpgradeDisabled>("IsCarUpgradeDisabled"),
    Method<&G::GetCarValue>("GetCarValue"),
    Method<[](G& g, int car) { return AddUpgradesValue(g, car, 0); }>("GetCarUpgradesValue"),
    Method<&G::HasCarFromClass>("HasCarFromClass"),
    Method<[](G& g, int car, ScriptFlag locked) { g.SetCarLocked(car, locked); }>("SetCarLocked"),
    Method<[](G& g, int car, ScriptFlag purchased) { g.SetCarPurchased(car, purchased); }>("SetCarPurchased"),
    Method<[](G& g, int car, int skin)
           {
               if (G::CarEntry* entry = EntryOf(g, car))
                   entry->skin = static_cast<uint8_t>(skin);
           }>("SetCarSkinIndex"),
    Method<[](G& g, int car, int upgrade, ScriptFlag fitted) { g.SetCarUpgraded(car, upgrade, fitted); }>(
        "SetCarUpgraded"),
    Method<[](G& g, int car, int value)
           {
               if (G::CarEntry* entry = EntryOf(g, car))
                   entry->upgradesValue = value;
           }>("SetCarUpgradesValue"),
    Method<AddUpgradesValue>("AddCarUpgradesValue"),
    Method<&G::GetNumCarsPurchased>("GetNumCarsPurchased"),
    Method<[](G& g, int car, int group, ScriptFlag any)
           { return g.GetMaxUpgradeGroupLevel(car, group, any); }>("GetMaxUpgradeGroupLevel"),
    Method<[](G& g) { return std::round(g.totals.distanceTravelled * 0.01f); }>("GetDistanceTravelled"),
    Method<[](G& g) { return g.totals.carsOwned; }>("GetCarOwned"),
    Method<[](G& g) { return g.totals.carsUnlocked; }>("GetCarUnlocked"),
    Method<[](G& g, lua_State* state, int car, float stage)
           { return PushRatings(state, car, g.GetUpgradeModifiers(car, stage)); }>("GetCarPerformanceLevel"),
    Method<[](G& g, lua_State* state, int car) {
        return PushRatings(state, car, g.GetProfileUpgradeModifiers(car));
    }>("GetCarPerformanceLevelFromProfile"),
    Method<GetPerformanceWithUpgrade>("GetCarPerformanceLevelFromProfileWithUpgrade"),
};
} // namespace

void Garage::BindToScripts(ScriptState& scripts)
{
    ClassBind::BindGlobal(scripts.Interpreter(), *this, {kMethods});
}
