#pragma once

#include "career/upgrade_modifiers.h"
#include "core/byte_reader.h"
#include "script/class_bind.h"
#include "script/script_binding.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

enum CarClass
{
    CARCLASS_NONE = 0,
    CARCLASS_BEGINNER = 1,
    CARCLASS_AMATEUR = 2,
    CARCLASS_PROFESSIONAL = 3,
    STUNTCAR_CLASS = 100,
    FUNNYCAR_CLASS = 101,
};

// What the player owns: which cars are unlocked or bought, their skins and upgrades. Cars count from 0, in
// the order of the database. For an invalid car, getters return nothing and setters do nothing.
class Garage : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "Garage";
    static constexpr int kMaxUpgrades = 128;
    static constexpr int kSkins = 5; // of each car, from 1; computer drivers have their own

    // Saved byte for byte.
    struct CarEntry
    {
        int32_t locked = 1;
        int32_t purchased = 0;
        uint8_t skin = 1;
        std::array<uint8_t, kMaxUpgrades / 8> fitted{};
        uint8_t zero[3] = {};
        int32_t upgradesValue = 0; // maintained by the shop's scripts
    };
    static_assert(sizeof(CarEntry) == 32);

    struct Totals
    {
        float distanceTravelled = 0.0f;
        int32_t carsOwned = 0;    // counts purchases, never decreases
        int32_t carsUnlocked = 0; // counts unlocks
    };
    static_assert(sizeof(Totals) == 12);

    Garage();
    void Reset();

    // Reads all upgrades and which cars can have them. Call it once the car database has been checked.
    void LoadUpgradeCatalogue();

    int GetNumCars() const { return static_cast<int>(entries.size()); }
    int GetNumFunnyCars() const;
    int GetFunnyCar(int n) const; // the n-th one, or -1
    int GetCarClass(int car) const;
    int GetCarAIClass(int car) const; // 1 to 3, or 0
    int GetCarValue(int car) const;   // price
    bool HasCarFromClass(int carClass) const;

    bool IsCarLocked(int car) const;
    void SetCarLocked(int car, bool locked);
    bool IsCarPurchased(int car) const;
    void SetCarPurchased(int car, bool purchased);
    int GetNumCarsPurchased() const;

    bool IsCarUpgraded(int car, int upgrade) const;
    void SetCarUpgraded(int car, int upgrade, bool fitted);
    bool IsCarUpgradeAvailable(int car, int upgrade) const;
    // True if an upgrade of the same group and a higher level is fitted, so this one has no effect.
    bool IsUpgradeDisabled(int car, int upgrade) const;
    int GetMaxUpgradeGroupLevel(int car, int group, bool anyAvailable) const;

    // How far the fitted upgrades improve each quality of the car, from 0 (stock) to 1 (the best).
    UpgradeModifiers GetProfileUpgradeModifiers(int car) const;
    // The same for a car with a share of all its upgrades, 0 to 1.
    UpgradeModifiers GetUpgradeModifiers(int car, float stage) const;

    void UnlockInitialGarage(int careerClass);

    std::vector<CarEntry> entries;
    Totals totals;
    std::array<std::vector<uint8_t>, 4> initialGarage; // cars unlocked together with each class

private:
    struct Upgrade
    {
        bool exists = false; // the list may have gaps
        int group = 0;       // 0: no group. Within a group only the highest fitted level counts.
        int level = 0;
        std::array<int, kNumUpgradeModifiers> effects{};
    };
    struct CarKind
    {
        uint8_t carClass;
        uint8_t aiClass;
        std::array<uint8_t, kMaxUpgrades / 8> available;
    };
    struct EffectSums;

    void BindToScripts(ScriptState& scripts);
    bool IsCar(int car) const { return car >= 0 && car < GetNumCars(); }

    std::vector<CarKind> kinds_;
    std::vector<Upgrade> catalogue_;
    ScriptBinding scripts_{[this](ScriptState& scripts) { BindToScripts(scripts); }};
};
