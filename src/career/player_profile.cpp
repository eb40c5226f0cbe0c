#include "career/player_profile.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "career/record_table.h"
#include "career/save_device.h"
#include "core/fatal_error.h"
#include "script/script_host.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace
{
constexpr const char* kClassNames[PlayerProfile::kNumClasses] = {"ClassC", "ClassB", "ClassA", "Finals"};
constexpr int kStartMoney = 5000;
constexpr int kCheatMoney = 1'000'000;
constexpr int kMaxSubClasses = 4, kMaxCarUnlocks = 8;

const MappedProperty kTargetRows[] = {
    Mapped("NumFastestLap", &MissionTargets::fastestLap),
    Mapped("NumSlam", &MissionTargets::slam),
    Mapped("NumCrashOut", &MissionTargets::crashOut),
    Mapped("NumBestWrecker", &MissionTargets::bestWrecker),
    Mapped("NumDerbyWin", &MissionTargets::derbyWin),
    Mapped("NumStunt2ndOrBetter", &MissionTargets::stuntSecondOrBetter),
    kMappedEnd,
};

template <typename Counter> void CountUpTo(Counter& counter, int target)
{
    if (counter < target)
        ++counter;
}

int LengthOf(const ScriptValueRef& value)
{
    return value.IsTable() ? value.Length() : 0;
}

// A list of integers. With `orOne`, a single number counts as a list of one.
std::vector<int> IntListOf(const ScriptValueRef& value, bool orOne = false)
{
    std::vector<int> list;
    ScriptStackGuard guard(value.Interpreter());
    for (int i = 1; i <= LengthOf(value); ++i)
        list.push_back(ScriptValueRef::FromIndex(value, i).ToInt());
    if (orOne && !value.IsTable() && !value.IsNil())
        list.push_back(value.ToInt());
    return list;
}

CareerSubClass ReadSubClass(const ScriptValueRef& table, const std::string& className)
{
    CareerSubClass subClass{IntListOf(table.GetField("Cups")), IntListOf(table.GetField("Events")),
                            table.GetFieldInt("MoneyAward"), IntListOf(table.GetField("CarUnlock"), true)};
    if (subClass.carUnlocks.size() > kMaxCarUnlocks)
        FatalError("data/Scripts/Classes.ked: a subclass of %s unlocks %zu cars, at most %d can be",
                   className.c_str(), subClass.carUnlocks.size(), kMaxCarUnlocks);
    return subClass;
}
} // namespace

PlayerProfile::PlayerProfile() : targetTable_("Settings.FunnyMissions", kTargetRows, &targets_)
{
    const ScriptState& scripts = *GetScriptHost()->GetState();
    int levels = 0;
    for (int i = 0; i < kNumClasses; ++i)
    {
        ScriptStackGuard guard(scripts);
        classes_[i].name = kClassNames[i];
        const ScriptValueRef table = scripts.GetGlobal(kClassNames[i]);
        if (table.IsTable())
            ReadClass(classes_[i], garage.initialGarage[i], table);
        classes_[i].levelsBefore = levels;
        levels += classes_[i].numCups + classes_[i].numEvents;
    }
    positions.assign(levels, 0);
    if (PayloadSize() + sizeof(RecordTable) > PayloadSizeOf(SlotKind::Player))
        FatalError("data/Scripts/Classes.ked: %d levels and %d cars don't fit into a career's save", levels,
                   garage.GetNumCars());

    block.autosaveEnabled = 1;
    Reset();
}

void PlayerProfile::ReadClass(CareerClass& careerClass, std::vector<uint8_t>& initialGarage,
                              const ScriptValueRef& table)
{
    careerClass.numCups = LengthOf(table.GetField("Cups"));
    careerClass.numEvents = LengthOf(table.GetField("Events"));

    const ScriptValueRef subClasses = table.GetField("SubClasses");
    const int count = LengthOf(subClasses);
    if (count > kMaxSubClasses)
        FatalError("data/Scripts/Classes.ked: %s has %d subclasses, at most %d can be",
                   careerClass.name.c_str(), count, kMaxSubClasses);
    for (int i = 1; i <= count; ++i)
    {
        ScriptStackGuard guard(table.Interpreter());
        careerClass.subClasses.push_back(
            ReadSubClass(ScriptValueRef::FromIndex(subClasses, i), careerClass.name));
    }
    for (const int car : IntListOf(table.GetField("InitialGarage")))
        initialGarage.push_back(static_cast<uint8_t>(car));
}

void PlayerProfile::Reset()
{
    const int32_t autosaves = block.autosaveEnabled;
    block = {};
    block.autosaveEnabled = autosaves;
    SetName(u"PLAYER");

    std::ranges::fill(positions, kLocked);
    block.classLocks = 1 << (kFinals - 1);
    for (int careerClass = 1; careerClass <= 3; ++careerClass)
        UnlockSubClassCups(careerClass, 1);

    block.money = kStartMoney;
    garage.Reset();
    cheatsUsed_ = {};
    hasSlot = false;
}

std::u16string PlayerProfile::GetName() const
{
    return block.name;
}

void PlayerProfile::SetName(std::u16string_view name)
{
    std::ranges::fill(block.name, u'\0');
    std::ranges::copy(name.substr(0, std::min(name.find(u'\0'), std::size(block.name) - 1)), block.name);
}

size_t PlayerProfile::PayloadSize() const
{
    return sizeof block + positions.size() + garage.entries.size() * sizeof(Garage::CarEntry) +
           sizeof garage.totals;
}

size_t PlayerProfile::Write(std::span<std::byte> payload)
{
    if (payload.size() < PayloadSize())
        return 0;
    block.format = ProfileBlock::kFormat;
    block.autosaveEnabled = 1;
    std::byte* out = payload.data();
    const auto put = [&out](const void* data, size_t size)
    {
        std::memcpy(out, data, size);
        out += size;
    };
    put(&block, sizeof block);
    put(positions.data(), positions.size());
    put(garage.entries.data(), garage.entries.size() * sizeof(Garage::CarEntry));
    put(&garage.totals, sizeof garage.totals);
    return PayloadSize();
}

size_t PlayerProfile::Read(ByteView payload)
{
    if (payload.size() < PayloadSize() || static_cast<uint8_t>(payload[0]) != ProfileBlock::kFormat)
        return 0;
    const std::byte* in = payload.data();
    const auto take = [&in](void* data, size_t size)
    {
        std::memcpy(data, in, size);
        in += size;
    };
    take(&block, sizeof block);
    take(positions.data(), positions.size());
    take(garage.entries.data(), garage.entries.size() * sizeof(Garage::CarEntry));
    take(&garage.totals, sizeof garage.totals);
    block.autosaveEnabled = 1;
    CheckAfterReading();
    return PayloadSize();
}

// A damaged save must not refer to a car, paint, class or cup that does not exist.
void PlayerProfile::CheckAfterReading()
{
    block.name[std::size(block.name) - 1] = 0;
    block.gender = std::min<uint8_t>(block.gender, 1);
    for (Garage::CarEntry& entry : garage.entries)
        if (entry.skin > Garage::kSkins)
            entry.skin = 1;
    if (block.activeCar > garage.GetNumCars())
        block.activeCar = 0;

    const CareerClass* careerClass = GetClass(block.activeClass);
    const bool classIsGood = careerClass || block.activeClass == 0;
    const bool cupIsGood =
        block.activeCup.value == 0 || (careerClass && block.activeCup.GetCup() <= careerClass->numCups &&
                                       block.activeCup.GetEvent() <= careerClass->numEvents);
    if (!classIsGood)
        block.activeClass = 0;
    if (!classIsGood || !cupIsGood || block.cup.racesRun > std::size(block.cup.raceFlags))
    {
        block.activeCup = {};
        block.cup = {};
    }
}

int PlayerProfile::ChangeMoney(int32_t& total, int amount, int sign)
{
    total += amount;
    return AddMoney(sign * amount);
}

int PlayerProfile::AddMoney(int amount)
{
    block.money += amount;
    if (GetEventManager())
        Post(EVENT_MENU_MONEY_UPDATED);
    return block.money;
}

int PlayerProfile::AddPrizeMoney(int amount)
{
    return ChangeMoney(block.prizeMoneyWon, amount, 1);
}

int PlayerProfile::AddBonusMoney(int amount)
{
    return ChangeMoney(block.bonusMoneyWon, amount, 1);
}

int PlayerProfile::SubtractMoneyCars(int amount)
{
    return ChangeMoney(block.moneySpentCars, amount, -1);
}

int PlayerProfile::SubtractMoneyUpgrades(int amount)
{
    return ChangeMoney(block.moneySpentUpgrades, amount, -1);
}

bool PlayerProfile::CanBuyCarFromClass(int carClass) const
{
    for (int car = 0; car < garage.GetNumCars(); ++car)
        if (garage.GetCarClass(car) == carClass && garage.GetCarValue(car) <= block.money)
            return true;
    return false;
}

const CareerClass* PlayerProfile::GetClass(int careerClass) const
{
    return careerClass >= 1 && careerClass <= kNumClasses ? &classes_[careerClass - 1] : nullptr;
}

const CareerSubClass* PlayerProfile::GetSubClass(int careerClass, int subClass) const
{
    const CareerClass* found = GetClass(careerClass);
    const int count = found ? static_cast<int>(found->subClasses.size()) : 0;
    return subClass >= 1 && subClass <= count ? &found->subClasses[subClass - 1] : nullptr;
}

int PlayerProfile::LevelOfCup(int careerClass, int cup) const
{
    const CareerClass* found = GetClass(careerClass);
    return found && cup >= 1 && cup <= found->numCups ? found->levelsBefore + cup : 0;
}

int PlayerProfile::LevelOfEvent(int careerClass, int event) const
{
    const CareerClass* found = GetClass(careerClass);
    return found && event >= 1 && event <= found->numEvents ? found->levelsBefore + found->numCups + event
                                                            : 0;
}

bool PlayerProfile::IsLevel(int level) const
{
    return level >= 1 && level <= static_cast<int>(positions.size());
}

int PlayerProfile::GetLevelPosition(int level) const
{
    const uint8_t position = IsLevel(level) ? positions[level - 1] : kLocked;
    return position >= 1 && position <= 8 ? position : kLocked;
}

void PlayerProfile::SetLevelPosition(int level, int position)
{
    if (IsLevel(level))
        positions[level - 1] = static_cast<uint8_t>(position);
}

bool PlayerProfile::IsLevelLocked(int level) const
{
    return !IsLevel(level) || positions[level - 1] == kLocked;
}

void PlayerProfile::SetLevelLocked(int level, bool locked)
{
    SetLevelPosition(level, locked ? kLocked : kOpen);
}

namespace
{
int FindSubClass(const CareerClass* careerClass, std::vector<int> CareerSubClass::*list, int number)
{
    if (careerClass)
        for (size_t i = 0; i < careerClass->subClasses.size(); ++i)
            if (std::ranges::count(careerClass->subClasses[i].*list, number) > 0)
                return static_cast<int>(i) + 1;
    return 0;
}
} // namespace

int PlayerProfile::GetCupSubClass(int careerClass, int cup) const
{
    return FindSubClass(GetClass(careerClass), &CareerSubClass::cups, cup);
}

int PlayerProfile::GetEventSubClass(int careerClass, int event) const
{
    return FindSubClass(GetClass(careerClass), &CareerSubClass::events, event);
}

int PlayerProfile::GetWorstClassCupPosition(int careerClass) const
{
    const CareerClass* found = GetClass(careerClass);
    int worst = found ? 0 : kLocked;
    for (int cup = 1; found && cup <= found->numCups; ++cup)
        worst = std::max(worst, GetCupPosition(careerClass, cup));
    return worst;
}

int PlayerProfile::GetWorstSubClassPosition(int careerClass, int subClass) const
{
    const CareerSubClass* found = GetSubClass(careerClass, subClass);
    int worst = found ? 0 : kLocked;
    if (found)
        for (const int cup : found->cups)
            worst = std::max(worst, GetCupPosition(careerClass, cup));
    return worst;
}

void PlayerProfile::UnlockSubClassCups(int careerClass, int subClass)
{
    if (const CareerSubClass* found = GetSubClass(careerClass, subClass))
        for (const int cup : found->cups)
            SetCupLocked(careerClass, cup, false);
}

bool PlayerProfile::IsSubClassLocked(int careerClass, int subClass) const
{
    const CareerSubClass* found = GetSubClass(careerClass, subClass);
    return !found || found->cups.empty() || IsCupLocked(careerClass, found->cups.front());
}

bool PlayerProfile::IsClassLocked(int careerClass) const
{
    return !GetClass(careerClass) || (block.classLocks >> (careerClass - 1) & 1) != 0;
}

void PlayerProfile::SetClassLocked(int careerClass, bool locked)
{
    if (!GetClass(careerClass))
        return;
    const uint8_t bit = static_cast<uint8_t>(1 << (careerClass - 1));
    block.classLocks = locked ? block.classLocks | bit : block.classLocks & ~bit;
}

void PlayerProfile::ResetActiveCup()
{
    ++block.cupRestarts;
    block.activeCup = {};
    block.cup = {};
}

void PlayerProfile::SetAutosaveSlot(int slot)
{
    block.autosaveSlot = static_cast<uint8_t>(slot);
    hasSlot = true;
}

PlayerProfile::Mission PlayerProfile::GetMission(int number) const
{
    const Mission missions[] = {
        {block.fastestLapMissions, targets_.fastestLap},
        {block.slamMissions, targets_.slam},
        {block.crashOutMissions, targets_.crashOut},
        {block.bestWreckerMissions, targets_.bestWrecker},
        {block.derbyWinMissions, targets_.derbyWin},
        {std::popcount(block.stuntMedals), targets_.stuntSecondOrBetter},
    };
    return number >= 1 && number <= static_cast<int>(std::size(missions)) ? missions[number - 1] : Mission{};
}

void PlayerProfile::CountSlam()
{
    CountUpTo(block.slamMissions, targets_.slam);
}

void PlayerProfile::CountCrashOut()
{
    CountUpTo(block.crashOutMissions, targets_.crashOut);
}

void PlayerProfile::CountDerbyWin()
{
    CountUpTo(block.derbyWinMissions, targets_.derbyWin);
}

void PlayerProfile::CountFastestLap()
{
    CountUpTo(block.fastestLapMissions, targets_.fastestLap);
}

void PlayerProfile::CountBestWrecker()
{
    CountUpTo(block.bestWreckerMissions, targets_.bestWrecker);
}

int PlayerProfile::ApplyCheatCode(std::u16string_view code)
{
    constexpr std::u16string_view kCodes[] = {u"MOTORBAY", u"TURBOFUN"};
    const auto found = std::ranges::find(kCodes, code);
    if (found == std::end(kCodes) || cheatsUsed_[found - kCodes])
        return 0;
    cheatsUsed_[found - kCodes] = true;
    block.money = kCheatMoney;
    if (found == kCodes) // the first code also unlocks every car
        for (int car = 0; car < garage.GetNumCars(); ++car)
            garage.SetCarLocked(car, false);
    return 1;
}
