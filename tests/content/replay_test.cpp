#include "ai/demo_driver.h"
#include "race/saved_replay.h"
#include "support/test_race.h"
#include "vehicle/car.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <vector>

// Eight cars are recorded, then driven by their recordings, and must be where they were.

namespace
{
struct Moment
{
    explicit Moment(const Player& player) : out(player.out), isDriverOut(player.car->driver.isOut)
    {
        Car& car = *player.car;
        position = car.body.Position();
        rotation = car.body.orientation;
        head = car.driver.Body(SEGMENT_HEAD).Position();
        for (const Wheel& wheel : car.wheels)
        {
            wheelsOnGround += wheel.contact.inContact;
            wheelsOff += wheel.detached;
        }
        for (const CarWindows::Slot& window : car.windows.slots)
            windowsBroken += window.isBroken;
        damage = car.damage.level;
    }

    Vector3 position, head;
    Quaternion rotation;
    Player::Out out;
    bool isDriverOut;
    int wheelsOnGround = 0, wheelsOff = 0, windowsBroken = 0;
    float damage = 0.0f;
};

float DegreesBetween(const Quaternion& a, const Quaternion& b)
{
    const float cosine = std::fabs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
    return 114.59156f * std::acos(std::min(cosine, 1.0f));
}

struct RecordedRace
{
    explicit RecordedRace(int level) : race({.level = level})
    {
        race.Add(std::make_unique<DemoDriver>(1, 1, 1)); // without a human the race would be over
        for (int i = 2; i <= 8; ++i)
            race.Add(std::make_unique<AIPlayer>(i, (i - 1) % 7 + 1, 1));
        race.Start();
    }

    std::vector<Moment> Look() const
    {
        std::vector<Moment> moments;
        for (const auto& player : race.session->Players())
            moments.emplace_back(*player);
        return moments;
    }

    // Whatever `happen` does is part of the race.
    void Record(float seconds, const std::function<void(int32_t clock)>& happen = {})
    {
        while (race.Seconds() < seconds)
        {
            if (happen)
                happen(race.status.clock);
            race.Frame();
            live.emplace(race.status.clock, Look());
        }
    }

    // Calls `compare` for each car at each step.
    void Play(const std::function<void(const Moment& live, const Moment& replayed)>& compare)
    {
        const int32_t end = race.session->recorder.EndTime() - 300;
        GetEventManager()->SendEvent({.id = EVENT_REPLAY_LOADED});
        while (race.status.clock < end)
        {
            race.Frame();
            const auto then = live.find(race.status.clock);
            if (race.status.clock <= 0 || then == live.end())
                continue;
            const std::vector<Moment> now = Look();
            for (size_t i = 0; i < now.size(); ++i)
                compare(then->second[i], now[i]);
        }
    }

    TestRace race;
    std::map<int32_t, std::vector<Moment>> live;
};

struct Differences
{
    void Add(const Moment& live, const Moment& replayed)
    {
        place.push_back(Length(live.position - replayed.position));
        turn.push_back(DegreesBetween(live.rotation, replayed.rotation));
        lifted += replayed.wheelsOnGround < live.wheelsOnGround;
        wrecks += live.out != replayed.out;
        damage = std::max(damage, std::fabs(live.damage - replayed.damage));
    }

    static float Part(std::vector<float>& values, double share)
    {
        std::ranges::sort(values);
        return values[static_cast<size_t>(share * static_cast<double>(values.size() - 1))];
    }

    void Check()
    {
        std::printf("  place: 99 %% within %.3f m, most %.3f m; turn: 99 %% within %.2f degrees, most %.1f\n"
                    "  wheels lifted in %.2f %% of all steps, damage off by %.2f\n",
                    Part(place, 0.99), Part(place, 1), Part(turn, 0.99), Part(turn, 1),
                    100.0 * lifted / static_cast<double>(place.size()), damage);
        EXPECT_LT(Part(place, 1), 0.3f) << "m";
        EXPECT_LT(Part(turn, 0.99), 2.0f) << "degrees";
        EXPECT_LT(Part(turn, 1), 10.0f) << "degrees";
        EXPECT_LT(lifted, static_cast<int>(place.size() / 50));
        EXPECT_LT(damage, 0.15f);
        EXPECT_EQ(wrecks, 0);
    }

    std::vector<float> place, turn;
    int lifted = 0, wrecks = 0;
    float damage = 0.0f;
};
} // namespace

TEST(Replay, KeepsEveryCarOnItsRecordedPath)
{
    RecordedRace recorded(1);
    recorded.Record(100.0f);
    Differences direct;
    recorded.Play([&](const Moment& live, const Moment& replayed) { direct.Add(live, replayed); });
    direct.Check();

    RaceRecorder& recorder = recorded.race.session->recorder;
    std::string message;
    const ReplayFile::Head head{.race = {.mode = GM_SINGLE_RACE}, .players = {}, .numPlayers = 8};
    const auto file = ReplayFile::Read(ReplayFile::Write(head, recorder), "race.rep", message);
    ASSERT_TRUE(file) << message;
    for (const auto& participant : recorder.participants)
        participant->car.tape.Clear();
    file->LoadInto(recorder);
    Differences throughFile;
    recorded.Play([&](const Moment& live, const Moment& replayed) { throughFile.Add(live, replayed); });
    throughFile.Check();
}

// There, the next blow often follows within a fifth of a second.
TEST(Replay, RepeatsTheDamageOfADerby)
{
    RecordedRace recorded(6);
    recorded.Record(50.0f);
    int moments = 0, otherWindows = 0;
    double damageOff = 0;
    recorded.Play(
        [&](const Moment& live, const Moment& replayed)
        {
            ++moments;
            otherWindows += live.windowsBroken != replayed.windowsBroken;
            damageOff += std::fabs(live.damage - replayed.damage);
        });
    EXPECT_LT(otherWindows, moments / 10);
    EXPECT_LT(damageOff / moments, 0.015);
}

// Rare in a race, so the test triggers each of them.
TEST(Replay, RepeatsWhatHappensToCars)
{
    RecordedRace recorded(1);
    const auto& players = recorded.race.session->Players();
    const auto tell = [](EventId event, int player, float strength = 0.0f)
    { GetEventManager()->PostEvent({.id = event, .arg = player, .data = EventFloat(strength)}); };
    recorded.Record(20.0f,
                    [&](int32_t clock)
                    {
                        if (clock == 6000)
                            tell(EVENT_PLAYER_THROWN_OUT, 1, 6.0f);
                        if (clock == 7000)
                            players[1]->car->wheels[3].Detach();
                        if (clock == 8000)
                            tell(EVENT_PLAYER_WRECKED, 3);
                        if (clock == 12000)
                            tell(EVENT_PLAYER_RESET, 1);
                    });
    int steps = 0, flying = 0, wheelsOff = 0, wrecked = 0, differences = 0;
    float headOff = 0.0f;
    recorded.Play(
        [&](const Moment& live, const Moment& replayed)
        {
            ++steps;
            flying += live.isDriverOut;
            wheelsOff += live.wheelsOff;
            wrecked += live.out == Player::WRECKED;
            differences += live.isDriverOut != replayed.isDriverOut || live.out != replayed.out ||
                           live.wheelsOff != replayed.wheelsOff;
            if (live.isDriverOut && replayed.isDriverOut)
                headOff = std::max(headOff, Length(live.head - replayed.head));
        });
    EXPECT_GT(flying, 500);
    EXPECT_GT(wheelsOff, 1000);
    EXPECT_GT(wrecked, 1000);
    EXPECT_LE(differences, 5) << "each may be a step late";
    EXPECT_LT(headOff, 0.6f) << "m";
    EXPECT_EQ(players[0]->out, Player::IN_RACE);
}

// Somebody may leave an event open for hours.
TEST(Replay, EndsForEverybodyWhenTheFirstTapeIsFull)
{
    constexpr int kCars = 8, kSeconds = 15;
    RecordedRace recorded(1);
    const auto& participants = recorded.race.session->recorder.participants;
    for (const auto& participant : participants)
        participant->car.tape.Release();
    KeyFramer::InitMemoryPool(kCars, kSeconds, kCars, kSeconds);
    recorded.race.Start();
    recorded.race.Run(60.0f);
    const int32_t end = recorded.race.session->recorder.EndTime();
    EXPECT_GT(end, 5000);
    EXPECT_LT(end, 40'000);
    for (const auto& participant : participants)
        EXPECT_NEAR(participant->car.tape.endTime, end, 250);
}

TEST(Replay, RestartsAtItsEnd)
{
    RecordedRace recorded(1);
    recorded.Record(4.0f);
    GetEventManager()->SendEvent({.id = EVENT_REPLAY_LOADED});
    int begins = 0;
    recorded.race.onEvent = [&](const GameEvent& event) { begins += event.id == EVENT_REPLAY_LOADED; };
    recorded.race.Run(10.0f);
    EXPECT_EQ(begins, 2);
    GetEventManager()->SendEvent({.id = EVENT_RACE_RESTART});
    EXPECT_FALSE(recorded.race.status.replay);
    EXPECT_FALSE(recorded.race.session->GetPlayer(0)->car->damage.isReplayed);
}
