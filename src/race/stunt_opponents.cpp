#include "race/stunt_opponents.h"

#include "core/format_text.h"
#include "core/mersenne_twister.h"

#include <algorithm>
#include <cmath>

StuntOpponents::StuntOpponents(int stuntType)
{
    const PropertyDb& table =
        *PropertyDb::GetRoot()->GetTable(FormatText("Data.Stunt.Stunt[%i]", stuntType - 1).c_str());
    const auto read = [&table](const std::string& key, float& value)
    {
        if (table.HasProperty(key.c_str()))
            value = table.GetFloat(key.c_str());
    };
    read("MaxScoreSuccess", range_.maxSuccess);
    read("MinScoreSuccess", range_.minSuccess);
    read("MaxScoreFailure", range_.maxFailure);
    read("MinScoreFailure", range_.minFailure);
    if (table.HasProperty("RoundOff"))
        range_.roundOff = table.GetBool("RoundOff");
    for (int i = 0; i < kThrowers; ++i)
    {
        const std::string name = FormatText("Player%i_", i + 1);
        read(name + "Mean", throwers_[i].mean);
        read(name + "StDev", throwers_[i].deviation);
        read(name + "FailProb", throwers_[i].failProb);
    }
}

const StuntOpponents::Thrower& StuntOpponents::Of(int player) const
{
    return throwers_[std::clamp(player - 2, 0, kThrowers - 1)];
}

bool StuntOpponents::Fails(int player) const
{
    return SharedRandom().UnitFloat() <= Of(player).failProb;
}

float StuntOpponents::DrawFailure() const
{
    const float value =
        range_.minFailure + SharedRandom().UnitFloat() * (range_.maxFailure - range_.minFailure);
    return range_.roundOff ? std::floor(value + 0.5f) : value;
}

float StuntOpponents::DrawSuccess(float mean, float deviation) const
{
    const float value =
        std::clamp(SharedRandom().Gaussian(mean, deviation), range_.minSuccess, range_.maxSuccess);
    return range_.roundOff ? std::floor(value + 0.5f) : value;
}

float StuntOpponents::Draw(int player) const
{
    return Fails(player) ? DrawFailure() : DrawSuccess(Of(player).mean, Of(player).deviation);
}
