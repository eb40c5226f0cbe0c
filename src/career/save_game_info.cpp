#include "career/save_game_info.h"

#include "career/player_profile.h"
#include "career/save_device.h"

#include <cstring>

namespace
{
// What a position adds to the career's progress. Cups count twice as much as events.
int ProgressPoints(int position, int best)
{
    return position >= 1 && position <= 3 ? best + 1 - position : 0;
}

void SummariseCareer(SaveGameInfo& info, const PlayerProfile& profile, const uint8_t* positions)
{
    int points = 0, maximum = 0;
    for (int c = 1; c <= PlayerProfile::kNumClasses; ++c)
    {
        const CareerClass& careerClass = *profile.GetClass(c);
        for (int cup = 0; cup < careerClass.numCups; ++cup, ++positions)
        {
            info.cupsCompleted += *positions >= 1 && *positions <= 3;
            points += ProgressPoints(*positions, 10);
            maximum += 10;
        }
        for (int event = 0; event < careerClass.numEvents; ++event, ++positions)
        {
            points += ProgressPoints(*positions, 5);
            maximum += 5;
        }
    }
    info.progress = maximum ? points * 100 / maximum : 0;
}

void SummariseGarage(SaveGameInfo& info, const Garage& garage, const std::byte* entries)
{
    for (int car = 0; car < garage.GetNumCars(); ++car)
    {
        const int carClass = garage.GetCarClass(car);
        if (carClass == STUNTCAR_CLASS || carClass == FUNNYCAR_CLASS)
            continue;
        int32_t locked;
        std::memcpy(&locked, entries + car * sizeof(Garage::CarEntry), sizeof locked);
        ++info.carsTotal;
        info.carsUnlocked += locked == 0;
    }
}
} // namespace

SaveGameInfo ReadSaveGameInfo(int slotIndex, const PlayerProfile& profile)
{
    SaveDevice* device = GetSaveDevice();
    SaveGameInfo info;
    const SaveHeader* header = device->GetSlotInfo(SlotKind::Player, slotIndex);
    if (!header)
        return info;
    info.exists = true;
    info.name = header->displayName;
    if (header->format != SaveHeader::kFormat)
        return info;

    SaveSlot* slot = device->OpenForRead(SlotKind::Player, slotIndex);
    if (!slot)
        return info;
    const std::byte* payload = slot->Payload().data();
    ProfileBlock block;
    std::memcpy(&block, payload, sizeof block);
    if (block.format == ProfileBlock::kFormat)
    {
        info.valid = true;
        info.gender = block.gender;
        info.helmet = block.helmet;
        info.suit = block.suit;
        info.difficulty = block.difficulty;
        info.money = block.money;
        info.currentCar = block.activeCar - 1;
        info.currentClass = block.activeClass;
        const std::byte* positions = payload + sizeof block;
        SummariseCareer(info, profile, reinterpret_cast<const uint8_t*>(positions));
        SummariseGarage(info, profile.garage, positions + profile.positions.size());
    }
    return info;
}
