#include "race/stunts/round_target.h"

#include "app/phrases.h"
#include "app/translator.h"
#include "core/mapped_property.h"
#include "core/wide_text.h"
#include "race/stunt_state.h"
#include "race/stunts/stunt_place.h"

#include <algorithm>
#include <cmath>

RoundTarget::RoundTarget(const StuntPlace& place, const std::string& middle, const std::string& edge)
    : middle_(place.Mark(middle))
{
    const Vector3 out = place.Mark(edge) - middle_;
    radius_ = Length(out);
    back_ = out * (1.0f / radius_);
    static const MappedProperty kSettings[] = {Mapped("CurlingMaxPoints", &RoundTarget::maxPoints_),
                                               kMappedEnd};
    const MappedTable table("Settings.Stunt", kSettings, this); // read once
}

void RoundTarget::Score(const Vector3& place, StuntRound& round) const
{
    constexpr float kShown = 1.1f; // the display also shows near misses
    const Vector3 offset = place - middle_;
    const Vector3 right = Cross({0, 1, 0}, back_);
    round.hit = {Dot(offset, right) / radius_, -Dot(offset, back_) / radius_};
    const float distance = std::hypot(round.hit.x, round.hit.y);
    round.hasHit = distance < kShown;
    const float most = static_cast<float>(maxPoints_ - 1);
    round.score = distance < 1.0f ? std::floor((1.0f - distance) * most + 1.5f) : 0.0f;
}

void RoundTarget::TellMiss(StuntState& state, const StuntRound& round) const
{
    if (round.hasFailed || round.score > 0.0f)
        return;
    const bool isAside = std::abs(round.hit.x) > std::abs(round.hit.y);
    const int phrase = isAside ? PHRASE_MISSED : round.hit.y > 0 ? PHRASE_MISSED_SHORT : PHRASE_MISSED_FAR;
    const float metres = (std::hypot(round.hit.x, round.hit.y) - 1.0f) * radius_;
    state.Tell(Translator::Lookup(phrase), FormatWide(Translator::Lookup(PHRASE_MISSED_BY),
                                                      std::max(1, static_cast<int>(metres + 0.5f))));
}
