#include "core/mersenne_twister.h"
#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace
{
constexpr int kHand = 5, kSuits = 4;

std::span<const StuntRound> HandOf(const StuntSheet& sheet)
{
    return std::span(sheet.rounds).first(kHand);
}

// A card of each throw makes a hand: its values, its neighbours, a straight and a flush.
class RoyalFlush : public StuntGame
{
public:
    void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const override
    {
        constexpr int kMostTries = 100;
        const StuntOpponents::Thrower& thrower = opponents.Of(sheet.player);
        const auto hand = HandOf(sheet).first(state.round - 1);
        const int wanted = FavouriteSuit(hand);
        const bool fails = opponents.Fails(sheet.player);
        StuntRound& round = sheet.rounds[state.round - 1];
        for (int tries = 0; tries < kMostTries; ++tries)
        {
            const float value =
                fails ? opponents.DrawFailure() : opponents.DrawSuccess(thrower.mean, thrower.deviation);
            round.cardSuit = fails ? (wanted + DrawBelow(kSuits - 1)) % kSuits + 1 : wanted;
            round.cardValue = std::clamp(static_cast<int>(value + 0.5f), 2, 14);
            round.cardPlace = static_cast<float>(state.round - 1);
            if (std::ranges::none_of(
                    hand, [&round](const StuntRound& held)
                    { return held.cardSuit == round.cardSuit && held.cardValue == round.cardValue; }))
                return;
        }
    }

private:
    static int DrawBelow(int count)
    {
        return static_cast<int>(SharedRandom().Draw() % static_cast<uint32_t>(count));
    }

    // The one that he has most of, from 1; any, before the first card.
    static int FavouriteSuit(std::span<const StuntRound> hand)
    {
        std::array<int, kSuits> cards{};
        for (const StuntRound& held : hand)
            if (held.cardSuit)
                ++cards[held.cardSuit - 1];
        const auto most = std::ranges::max_element(cards);
        return (*most ? static_cast<int>(most - cards.begin()) : DrawBelow(kSuits)) + 1;
    }
};
} // namespace

constinit const StuntTraits kRoyalFlush{
    .type = STUNT_STUMPJACK,
    .name = "RoyalFlush",
    .rounds = kHand,
    .unit = StuntUnit::CARDS,
    .make = MakeStunt<RoyalFlush>,
};
