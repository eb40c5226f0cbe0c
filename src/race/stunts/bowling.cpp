#include "race/stunt_opponents.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int kPins = 10, kBalls = 3, kLastFrame = 5;

int PinsOf(const StuntRound& frame, int ball)
{
    const int mark = frame.balls[ball];
    if (mark == StuntRound::SPARE && ball > 0) // what the ball before it left
        return kPins - frame.balls[ball - 1] % StuntRound::NOTHING;
    return mark == StuntRound::NOTHING ? 0 : mark;
}

bool ClearedAll(const StuntRound& frame, int ball)
{
    return frame.balls[ball] == StuntRound::STRIKE || frame.balls[ball] == StuntRound::SPARE;
}

// What stands before a ball, from 0; nothing where the frame has no such ball.
int PinsBefore(const StuntRound& frame, int number, int ball)
{
    if (ball == 0)
        return kPins;
    if (ball >= kBalls || (number < kLastFrame && (ball == 2 || ClearedAll(frame, 0))))
        return 0;
    if (ClearedAll(frame, ball - 1))
        return kPins;
    return ball == 1 || ClearedAll(frame, 0) ? kPins - PinsOf(frame, ball - 1) : 0;
}

int MarkOf(int pins, int standing)
{
    if (pins == 0)
        return StuntRound::NOTHING;
    return pins < standing ? pins : standing == kPins ? StuntRound::STRIKE : StuntRound::SPARE;
}

// Ten pins in a frame of two balls. Who fells all of them adds his next two balls, or one after a spare.
class Bowling : public StuntGame
{
public:
    float Score(const StuntState& state, const StuntSheet& sheet) const override
    {
        const auto pins = [&](int frame, int ball)
        { return frame < state.rounds ? PinsOf(sheet.rounds[frame], ball) : 0; };
        int total = 0;
        for (int i = 0; i < state.rounds; ++i)
        {
            const StuntRound& frame = sheet.rounds[i];
            total += pins(i, 0) + pins(i, 1) + pins(i, 2);
            if (i + 1 == state.rounds)
                break;
            const bool isDouble = pins(i + 1, 0) == kPins && i + 2 < state.rounds;
            if (frame.balls[0] == StuntRound::STRIKE)
                total += pins(i + 1, 0) + (isDouble ? pins(i + 2, 0) : pins(i + 1, 1));
            else if (frame.balls[1] == StuntRound::SPARE)
                total += pins(i + 1, 0);
        }
        return static_cast<float>(total);
    }

    bool HasAnotherThrow(const StuntState& state) const override
    {
        const StuntRound& frame = state.Find(state.thrower)->rounds[state.round - 1];
        return frame.isScored && PinsBefore(frame, state.round, state.throwInRound) > 0;
    }

    void Simulate(const StuntState& state, StuntSheet& sheet, StuntOpponents& opponents) const override
    {
        StuntRound& frame = sheet.rounds[state.round - 1];
        for (int ball = 0; ball < kBalls; ++ball)
            if (const int standing = PinsBefore(frame, state.round, ball))
                frame.balls[ball] = MarkOf(DrawPins(sheet.player, standing, opponents), standing);
    }

private:
    // With fewer pins there is less to hit.
    static int DrawPins(int player, int standing, const StuntOpponents& opponents)
    {
        const StuntOpponents::Thrower& thrower = opponents.Of(player);
        const float share = static_cast<float>(standing) / kPins;
        const float drawn =
            opponents.Fails(player)
                ? opponents.DrawFailure()
                : opponents.DrawSuccess(share * thrower.mean + (standing < kPins ? 0.5f - share : 0.0f),
                                        share * thrower.deviation);
        return std::clamp(static_cast<int>(std::lround(drawn)), 0, standing);
    }
};
} // namespace

constinit const StuntTraits kBowling{
    .type = STUNT_BOWLING,
    .name = "Bowling",
    .rounds = kLastFrame,
    .unit = StuntUnit::PINS,
    .goalCamera = "bowling",
    .make = MakeStunt<Bowling>,
};
