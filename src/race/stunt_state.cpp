#include "race/stunt_state.h"

#include <utility>

void StuntState::Tell(std::u16string title, std::u16string text)
{
    message = {message.number + 1, std::move(title), std::move(text)};
}

StuntSheet* StuntState::Find(int player)
{
    return const_cast<StuntSheet*>(std::as_const(*this).Find(player));
}

const StuntSheet* StuntState::Find(int player) const
{
    return player >= 1 && player <= static_cast<int>(sheets.size()) ? &sheets[player - 1] : nullptr;
}
