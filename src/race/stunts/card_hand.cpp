#include "race/stunts/card_hand.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace
{
constexpr int kWholeHandBonus = 10; // for a straight, and again for a flush

// The first run brings 1 point, the second 2, and so on.
int PointsOf(int runs)
{
    return runs * (runs + 1) / 2;
}

bool IsFull(std::span<const StuntRound, kHand> hand)
{
    return std::ranges::none_of(hand, [](const StuntRound& card) { return card.cardSuit == 0; });
}

bool IsStraight(std::span<const StuntRound, kHand> hand)
{
    std::array<int, kHand> values;
    std::ranges::transform(hand, values.begin(), &StuntRound::cardValue);
    std::ranges::sort(values);
    for (int i = 1; i < kHand; ++i)
        if (values[i] != values[i - 1] + 1)
            return false;
    return IsFull(hand);
}

bool IsFlush(std::span<const StuntRound, kHand> hand)
{
    return IsFull(hand) && std::ranges::all_of(hand, [&hand](const StuntRound& card)
                                               { return card.cardSuit == hand[0].cardSuit; });
}
} // namespace

HandValue Evaluate(std::span<const StuntRound, kHand> hand)
{
    HandValue value{.isStraight = IsStraight(hand), .isFlush = IsFlush(hand)};
    for (const StuntRound& card : hand)
    {
        value.cards += card.cardValue;
        for (const StuntRound& other : hand)
            if (card.cardSuit && other.cardSuit && other.cardValue == card.cardValue + 1)
            {
                ++value.runs;
                value.suitedRuns += other.cardSuit == card.cardSuit;
            }
    }
    return value;
}

void SortHand(StuntSheet& sheet)
{
    struct Card
    {
        int suit, value;
        float place;
    };
    std::array<Card, kHand> cards;
    for (int i = 0; i < kHand; ++i)
    {
        const StuntRound& round = sheet.rounds[i];
        cards[i] = {round.cardSuit, round.cardValue, round.cardPlace};
    }
    std::ranges::stable_sort(
        cards, {}, [](const Card& card) { return std::tuple(card.suit == 0, card.value, card.suit); });
    for (int i = 0; i < kHand; ++i)
    {
        StuntRound& round = sheet.rounds[i];
        round.cardSuit = cards[i].suit;
        round.cardValue = cards[i].value;
        round.cardPlace = cards[i].suit ? cards[i].place : static_cast<float>(i);
    }
}

void CountHand(StuntSheet& sheet)
{
    const HandValue value = Evaluate(HandOf(sheet));
    sheet.cardValues = value.cards;
    sheet.cardRuns = PointsOf(value.runs) + (value.isStraight ? kWholeHandBonus : 0);
    sheet.cardSuits = PointsOf(value.suitedRuns) + (value.isFlush ? kWholeHandBonus : 0);
}

std::array<CardBonus, 7> ExplainCard(std::span<const StuntRound, kHand> hand, int suit, int value,
                                     int32_t time)
{
    constexpr int32_t kApart = 500; // ms
    std::array<CardBonus, 7> bonuses{};
    size_t count = 0;
    const auto add = [&](CardBonus::Kind kind, int card, int points)
    {
        time += kApart;
        bonuses[count++] = {kind, card, points, time};
    };
    const auto isNew = [&](const StuntRound& card)
    { return card.cardSuit == suit && card.cardValue == value; };
    const auto isNeighbour = [&](const StuntRound& card)
    { return card.cardSuit && std::abs(card.cardValue - value) == 1; };

    HandValue known = Evaluate(hand); // starts without the new card
    for (const StuntRound& card : hand)
        if (isNeighbour(card))
        {
            --known.runs;
            known.suitedRuns -= card.cardSuit == suit;
        }
    add(CardBonus::CARD, static_cast<int>(std::ranges::find_if(hand, isNew) - hand.begin()) + 1, value);
    for (int i = 0; i < kHand; ++i)
        if (isNeighbour(hand[i]))
        {
            add(CardBonus::RUN, i + 1, ++known.runs);
            if (hand[i].cardSuit == suit)
                add(CardBonus::SUITED_RUN, i + 1, ++known.suitedRuns);
        }
    if (known.isStraight)
        add(CardBonus::STRAIGHT, 0, kWholeHandBonus);
    if (known.isFlush)
        add(CardBonus::FLUSH, 0, kWholeHandBonus);
    return bonuses;
}
