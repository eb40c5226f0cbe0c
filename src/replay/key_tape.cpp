#include "replay/key_tape.h"

void TapeRoom::Reserve(int tapes, size_t bytes)
{
    free_.assign(tapes, std::vector<uint8_t>(bytes));
}

void TapeRoom::Free()
{
    free_ = {};
}

std::vector<uint8_t> TapeRoom::Take()
{
    if (free_.empty())
        return {};
    std::vector<uint8_t> room = std::move(free_.back());
    free_.pop_back();
    return room;
}

void TapeRoom::GiveBack(std::vector<uint8_t> room)
{
    if (!room.empty() && free_.size() < free_.capacity())
        free_.push_back(std::move(room));
}
