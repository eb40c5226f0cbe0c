#include "career/career_files.h"

#include "career/high_scores.h"
#include "career/player_profile.h"
#include "career/save_device.h"

#include <cstring>

// The career and, right behind it, the records.
bool CareerFiles::ReadCareer(int slotIndex)
{
    SaveSlot* slot = GetSaveDevice()->OpenForRead(SlotKind::Player, slotIndex);
    const size_t size = slot ? profile.Read(slot->Payload()) : 0;
    if (size == 0)
        return false;
    std::memcpy(&records_, slot->Payload().data() + size, sizeof records_);
    lastSlotUsed = slotIndex;
    profile.SetAutosaveSlot(slotIndex);
    return true;
}

bool CareerFiles::WriteCareer(SaveSlot& slot)
{
    const uint8_t slotBefore = profile.block.autosaveSlot;
    profile.block.autosaveSlot = static_cast<uint8_t>(slot.Index());
    const size_t size = profile.Write(slot.Payload());
    std::memcpy(slot.Payload().data() + size, &records_, sizeof records_);
    slot.Commit();
    if (GetSaveDevice()->GetStatus() != SAVESTATUS_OK)
    {
        profile.block.autosaveSlot = slotBefore;
        return false;
    }
    lastSlotUsed = slot.Index();
    profile.SetAutosaveSlot(slot.Index());
    return true;
}

bool CareerFiles::ReadHighScores()
{
    SaveSlot* slot = GetSaveDevice()->OpenForRead(SlotKind::Options, 0);
    return slot && GetHighScoreManager()->LoadFromBlock(slot->Payload()) != 0;
}

bool CareerFiles::WriteHighScores()
{
    SaveSlot* slot = GetSaveDevice()->OpenForWrite(SlotKind::Options, 0, u"Options");
    if (!slot)
        return false;
    GetHighScoreManager()->SaveToBlock(slot->Payload());
    slot->Commit();
    return GetSaveDevice()->GetStatus() == SAVESTATUS_OK;
}
