#include "hud/stunt_results_screen.h"

#include "app/button_text.h"
#include "app/phrases.h"
#include "app/race_status.h"
#include "app/translator.h"
#include "race/game_mode.h"

#include <string>

namespace
{
// How the rounds of each event are written, by its StuntType.
enum Unit
{
    NO_ROUNDS,
    POINTS,
    METRES,
    SECONDS,
    CARDS,
    PINS,
};
constexpr Unit kUnits[] = {NO_ROUNDS, POINTS, NO_ROUNDS, METRES, POINTS, POINTS, POINTS, NO_ROUNDS,
                           CARDS,     METRES, SECONDS,   PINS,   POINTS, POINTS, POINTS};

Unit UnitNow()
{
    const int stunt = GetRaceStatus().stuntType;
    return stunt > 0 && stunt < static_cast<int>(std::size(kUnits)) ? kUnits[stunt] : NO_ROUNDS;
}

std::u16string Written(Unit unit, float metres, int points)
{
    if (unit == METRES)
        return FormatWide(u"%.02f", metres);
    if (unit == SECONDS)
        return FormatWide(u"%02d''%02d", points / 1000, points / 10 % 100);
    return FormatWide(u"%i", points);
}

std::u16string BallSign(int ball)
{
    constexpr std::u16string_view kSigns = u" 123456789X/0";
    return std::u16string(1, ball >= 0 && ball < static_cast<int>(kSigns.size()) ? kSigns[ball] : u' ');
}

bool CountsBestRound(const StuntResults& results)
{
    const int stunt = GetRaceStatus().stuntType;
    return stunt == STUNT_HIGHJUMP || stunt == STUNT_RINGOFFIRE || stunt == STUNT_BASEBALL ||
           (stunt == STUNT_FIELDGOAL && results.lowestWins);
}
} // namespace

void StuntResultsScreen::DrawContents(MenuCanvas& canvas, int)
{
    const StuntResults* results = race_.mode.GetStuntResults();
    if (!results)
        return;
    DrawTitle(canvas, *results);
    PointsTable table(canvas, layout_, opacity_);
    table.DrawHeader();
    DrawLabels(table, *results);
    for (int i = 0; i < static_cast<int>(results->rows.size()); ++i)
    {
        const StuntResults::Row& row = results->rows[i];
        table.DrawRow(i, row.record == results->thrower ? layout_.highlight : layout_.balk, row.place,
                      race_.NameOf(row.record));
        switch (UnitNow())
        {
        case NO_ROUNDS:
            break;
        case CARDS:
            DrawHand(table, row, i);
            break;
        case PINS:
            DrawFrames(table, *results, i);
            break;
        default:
            DrawRounds(table, *results, i);
            break;
        }
    }
}

void StuntResultsScreen::DrawTitle(MenuCanvas& canvas, const StuntResults& results) const
{
    constexpr float kNextBelow = 30.0f;
    std::u16string title = Translator::Lookup(PHRASE_FINAL_RESULTS);
    if (GetRaceStatus().phase != PHASE_OVER)
    {
        title =
            FormatWide(u"%s %i / %i", Translator::Lookup(PHRASE_STUNT_ROUND), results.round, results.rounds);
        if (results.roundIsComplete)
            title += u" " + Translator::Lookup(PHRASE_ROUND_OVER);
    }
    canvas.Print({FONT_LARGE, layout_.title.Get(opacity_), TEXT_CENTRED}, titles_.title, title);

    const int mode = GetRaceStatus().mode;
    const bool takesTurns = mode == GM_PARTY || mode == GM_ONLINE_MULTIPLAYER;
    if (!takesTurns || !results.hasThrown || race_.mode.AreAllPlayersDone())
        return;
    canvas.PrintWithKeys({FONT_LARGE, WithAlpha(0xFFFFFFFF, opacity_), TEXT_CENTRED},
                         {titles_.title.x, titles_.title.y + kNextBelow},
                         FormatWide(u"#33%s#34 %s", Translator::Lookup(PHRASE_NEXT_THROWER),
                                    EscapeButtonText(race_.NameOf(results.next))));
}

// The rounds share the room before the total.
float StuntResultsScreen::RoundX(const StuntResults& results, int round) const
{
    const auto first = static_cast<float>(layout_.firstRoundX[GetRaceStatus().stuntType]);
    return first + (static_cast<float>(layout_.lastX) - first) / static_cast<float>(results.rounds) *
                       static_cast<float>(round);
}

void StuntResultsScreen::DrawLabels(PointsTable& table, const StuntResults& results) const
{
    const auto label = [&table](float x, int phrase)
    { table.DrawLabel(static_cast<int>(x), Translator::Lookup(phrase)); };
    if (UnitNow() == CARDS)
        for (int i = 0; i < 3; ++i)
            label(static_cast<float>(layout_.cardsX[i]),
                  std::array{PHRASE_CARD_VALUES, PHRASE_CARD_RUNS, PHRASE_CARD_SUITS}[i]);
    else if (UnitNow() != NO_ROUNDS)
        for (int i = 0; i < results.rounds; ++i)
            label(RoundX(results, i), PHRASE_ROUND_1 + i);
    label(static_cast<float>(layout_.lastX), CountsBestRound(results) ? PHRASE_BEST_ROUND : PHRASE_TOTAL);
}

void StuntResultsScreen::DrawRounds(PointsTable& table, const StuntResults& results, int number) const
{
    const StuntResults::Row& row = results.rows[number];
    for (int i = 0; i < results.rounds; ++i)
    {
        const StuntResults::Round& round = row.rounds[i];
        table.DrawValue(number, RoundX(results, i),
                        round.played ? Written(UnitNow(), round.result, round.points) : u"-");
    }
    table.DrawValue(number, static_cast<float>(layout_.lastX), Written(UnitNow(), row.distance, row.total));
}

void StuntResultsScreen::DrawHand(PointsTable& table, const StuntResults::Row& row, int number) const
{
    const std::array values{row.cardValues, row.cardRuns, row.cardSuits};
    for (int i = 0; i < 3; ++i)
        table.DrawValue(number, static_cast<float>(layout_.cardsX[i]), Written(POINTS, 0, values[i]));
    table.DrawValue(number, static_cast<float>(layout_.lastX), Written(POINTS, 0, row.total));
}

// Each frame has its balls to both sides of a line; the last one has a third.
void StuntResultsScreen::DrawFrames(PointsTable& table, const StuntResults& results, int number) const
{
    constexpr float kBeside = 12.0f, kThird = 18.0f;
    constexpr int kLongFrame = 4;
    const StuntResults::Row& row = results.rows[number];
    for (int i = 0; i < results.rounds; ++i)
    {
        const float x = RoundX(results, i);
        const std::array<int, 3>& balls = row.rounds[i].balls;
        table.DrawValue(number, x - kBeside, BallSign(balls[0]));
        table.DrawValue(number, x, u"|");
        table.DrawValue(number, x + kBeside / 2, BallSign(balls[1]));
        if (i != kLongFrame)
            continue;
        table.DrawValue(number, x + kThird, u"|");
        table.DrawValue(number, x + kThird + kBeside / 2, BallSign(balls[2]));
    }
    table.DrawValue(number, static_cast<float>(layout_.lastX), Written(POINTS, 0, row.total));
}
