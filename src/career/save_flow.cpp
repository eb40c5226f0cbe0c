#include "career/save_flow.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "app/settings.h"
#include "career/high_scores.h"
#include "career/player_profile.h"
#include "career/save_device.h"

#include <cstring>

// A career that is being saved or loaded must not be lost because a menu asks for something else.
void SaveFlow::FinishCareerOperation()
{
    while (operation_ == SAVEFLOW_SAVEPLAYERPROFILE || operation_ == SAVEFLOW_LOADPLAYERPROFILE)
        Update();
}

void SaveFlow::Begin(Operation operation, int slot)
{
    FinishCareerOperation();
    operation_ = operation;
    slot_ = slot;
    waiting_ = true;
}

void SaveFlow::BeginGetSaveInfo()
{
    if (operation_ != SAVEFLOW_NONE)
        return;
    infoValid_ = false;
    Begin(SAVEFLOW_GETSAVEINFO);
}

void SaveFlow::BeginLoadProfile(int slot)
{
    if (operation_ != SAVEFLOW_SAVEPLAYERPROFILE && operation_ != SAVEFLOW_LOADPLAYERPROFILE)
        Begin(SAVEFLOW_LOADPLAYERPROFILE, slot);
}

void SaveFlow::BeginSaveProfile(int slot)
{
    if (operation_ != SAVEFLOW_SAVEPLAYERPROFILE && operation_ != SAVEFLOW_LOADPLAYERPROFILE)
        Begin(SAVEFLOW_SAVEPLAYERPROFILE, slot);
}

void SaveFlow::BeginLoadOptions()
{
    Begin(SAVEFLOW_LOADOPTIONS);
}

void SaveFlow::BeginSaveOptions()
{
    Begin(SAVEFLOW_SAVEOPTIONS);
}

void SaveFlow::BeginCheckDevice()
{
    if (operation_ != SAVEFLOW_CHECKSAVEDEVICE)
        Begin(SAVEFLOW_CHECKSAVEDEVICE);
}

int SaveFlow::GetAutosaveSlot() const
{
    return profile_.hasSlot ? profile_.block.autosaveSlot : GetSaveDevice()->FindFreeSlot(SlotKind::Player);
}

bool SaveFlow::Update()
{
    if (operation_ == SAVEFLOW_NONE)
        return false;
    if (waiting_)
    {
        GetSaveDevice()->ScanSaves();
        waiting_ = false;
        return true;
    }

    const Operation ended = operation_;
    result_ = Run(ended);
    operation_ = SAVEFLOW_NONE;
    if (ended == SAVEFLOW_SAVEPLAYERPROFILE)
        GetEventManager()->PostEvent({.id = EVENT_SAVEFLOW_SAVEPLAYERPROFILE_END, .arg = result_});
    if (ended == SAVEFLOW_LOADPLAYERPROFILE)
        GetEventManager()->PostEvent({.id = EVENT_SAVEFLOW_LOADPLAYERPROFILE_END, .arg = result_});
    return false;
}

SaveFlow::Result SaveFlow::Run(Operation operation)
{
    switch (operation)
    {
    case SAVEFLOW_SAVEPLAYERPROFILE:
        return SaveProfile();
    case SAVEFLOW_LOADPLAYERPROFILE:
        return LoadProfile();
    case SAVEFLOW_LOADOPTIONS:
        return LoadOptions();
    case SAVEFLOW_SAVEOPTIONS:
        return SaveOptions();
    case SAVEFLOW_CHECKSAVEDEVICE:
        profile_.block.autosaveEnabled = 1;
        break;
    default:
        break;
    }
    RefreshSaveGameInfo();
    return SAVEFLOW_OK;
}

SaveFlow::Result SaveFlow::LoadProfile()
{
    if (!ReadCareer(slot_))
    {
        infoValid_ = false;
        return SAVEFLOW_USER_BACK;
    }
    // The career stands, and trouble with the options must not cost the high scores in memory.
    HighScoreManager& scores = *GetHighScoreManager();
    Bytes known(HighScoreManager::kBlockSize);
    scores.SaveToBlock(known);
    if (LoadOptions() != SAVEFLOW_OK)
        scores.LoadFromBlock(known);
    return SAVEFLOW_OK;
}

SaveFlow::Result SaveFlow::SaveProfile()
{
    infoValid_ = false;
    SaveSlot* slot = GetSaveDevice()->OpenForWrite(SlotKind::Player, slot_, profile_.GetName());
    return slot && WriteCareer(*slot) ? SaveOptions() : SAVEFLOW_ERROR;
}

SaveFlow::Result SaveFlow::LoadOptions()
{
    Settings::Load();
    const SaveHeader* header = GetSaveDevice()->GetSlotInfo(SlotKind::Options, 0);
    if (!header)
        return SAVEFLOW_OK;
    // A file that is none of ours gives way to a new one, except while a career loads.
    if (header->format != SaveHeader::kFormat)
        return operation_ == SAVEFLOW_LOADOPTIONS ? SaveOptions() : SAVEFLOW_OK;
    return ReadHighScores() ? SAVEFLOW_OK : SAVEFLOW_ERROR;
}

SaveFlow::Result SaveFlow::SaveOptions()
{
    const bool settingsSaved = Settings::TrySave();
    return WriteHighScores() && settingsSaved ? SAVEFLOW_OK : SAVEFLOW_ERROR;
}

// The career and, right behind it, the records.
bool SaveFlow::ReadCareer(int slotIndex)
{
    SaveSlot* slot = GetSaveDevice()->OpenForRead(SlotKind::Player, slotIndex);
    const size_t size = slot ? profile_.Read(slot->Payload()) : 0;
    if (size == 0)
        return false;
    std::memcpy(&records_, slot->Payload().data() + size, sizeof records_);
    lastSlotUsed_ = slotIndex;
    profile_.SetAutosaveSlot(slotIndex);
    return true;
}

bool SaveFlow::WriteCareer(SaveSlot& slot)
{
    const uint8_t slotBefore = profile_.block.autosaveSlot;
    profile_.block.autosaveSlot = static_cast<uint8_t>(slot.Index());
    const size_t size = profile_.Write(slot.Payload());
    std::memcpy(slot.Payload().data() + size, &records_, sizeof records_);
    slot.Commit();
    if (GetSaveDevice()->GetStatus() != SAVESTATUS_OK)
    {
        profile_.block.autosaveSlot = slotBefore;
        return false;
    }
    lastSlotUsed_ = slot.Index();
    profile_.SetAutosaveSlot(slot.Index());
    return true;
}

bool SaveFlow::ReadHighScores()
{
    SaveSlot* slot = GetSaveDevice()->OpenForRead(SlotKind::Options, 0);
    return slot && GetHighScoreManager()->LoadFromBlock(slot->Payload()) != 0;
}

bool SaveFlow::WriteHighScores()
{
    SaveSlot* slot = GetSaveDevice()->OpenForWrite(SlotKind::Options, 0, u"Options");
    if (!slot)
        return false;
    GetHighScoreManager()->SaveToBlock(slot->Payload());
    slot->Commit();
    return GetSaveDevice()->GetStatus() == SAVESTATUS_OK;
}

void SaveFlow::RefreshSaveGameInfo()
{
    GetSaveDevice()->ScanSaves();
    for (size_t slot = 0; slot < infos_.size(); ++slot)
        infos_[slot] = ReadSaveGameInfo(static_cast<int>(slot));
    infoValid_ = true;
}

namespace
{
// What places are worth in the career's progress: cups twice as much as events.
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

SaveGameInfo SaveFlow::ReadSaveGameInfo(int slotIndex)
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
        SummariseCareer(info, profile_, reinterpret_cast<const uint8_t*>(positions));
        SummariseGarage(info, profile_.garage, positions + profile_.positions.size());
    }
    return info;
}

void SaveFlow::StartPlayerRead(int slot)
{
    slotToRead_ = slot;
    systemDataState_ = GetSaveDevice()->OpenForRead(SlotKind::Player, slot) ? SYSTEMDATA_READING_PLAYER
                                                                            : SYSTEMDATA_NOT_READ;
}

void SaveFlow::StartPlayerWrite(int slotIndex)
{
    SaveDevice* device = GetSaveDevice();
    device->ScanSaves();
    const std::u16string name = profile_.GetName();
    SaveSlot* slot = slotIndex == kNoSlot ? device->OpenFreeSlotForWrite(SlotKind::Player, name)
                                          : device->OpenForWrite(SlotKind::Player, slotIndex, name);
    if (!slot)
        systemDataState_ = SYSTEMDATA_NOT_WRITTEN;
    else
        systemDataState_ = WriteCareer(*slot) ? SYSTEMDATA_WRITING_PLAYER : SYSTEMDATA_SAVE_FAILED;
}

int SaveFlow::UpdateSystemDataOperation()
{
    switch (systemDataState_)
    {
    case SYSTEMDATA_READING_PLAYER:
        systemDataState_ = ReadCareer(slotToRead_) ? SYSTEMDATA_LOADED : SYSTEMDATA_LOAD_FAILED;
        break;
    case SYSTEMDATA_WRITING_PLAYER:
        systemDataState_ = WriteHighScores() ? SYSTEMDATA_WRITING_OPTIONS : SYSTEMDATA_SAVE_FAILED;
        break;
    case SYSTEMDATA_WRITING_OPTIONS:
        systemDataState_ = SYSTEMDATA_SAVED;
        break;
    case SYSTEMDATA_FORMATTING:
        systemDataState_ = SYSTEMDATA_FORMATTED;
        break;
    default:
        break;
    }
    return systemDataState_;
}
