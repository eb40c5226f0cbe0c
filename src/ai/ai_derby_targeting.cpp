/*
 * Drives a computer car through an arena contest by choosing a victim, an aim point and a nearby
 * target to steer at. Hunting picks the victim, aims at it, may swap the aim for a run-up, then
 * bends the path round traffic; ramming goes straight for the victim, and regrouping heads for a
 * fixed spot to gather speed. Prey flee instead of hunting. The steps share run_ and must keep
 * their order: the aim is settled first, because the traffic step reads it and writes the target.
 */
#include "ai/ai_player.h"
#include "ai/ai_targeting.h"
#include "core/mersenne_twister.h"
#include "race/hunter_prey_mode.h"
#include "race/race_session.h"
#include "vehicle/car.h"
#include "world/track_ai.h"

#include <algorithm>
#include <cmath>

namespace
{
// Drops the height, so that distances and directions are measured on the ground.
Vector3 OnMap(const Vector3& v)
{
    return {v.x, 0, v.z};
}

const GroundMotion& MotionOf(const Player& player)
{
    return player.progress.motion;
}

bool IsHuman(const Player& player)
{
    return player.GetType() == PLAYERTYPE_LOCAL;
}

// In hunter and prey the mode decides; in a derby everyone hunts.
bool IsHunter(const Player& player)
{
    if (player.progressKind != PROGRESS_HUNTER_PREY)
        return true;
    const GameMode* mode = GetRaceSession()->GetMode();
    // Without a mode, or with a score of another kind, the player counts as a hunter.
    const auto* score = mode ? dynamic_cast<HunterPreyPlayerScore*>(mode->FindScore(player.index)) : nullptr;
    return !score || score->IsHunter();
}
} // namespace

bool AITargeting::MayHunt(const Player& player) const
{
    // In hunter and prey only prey qualify, whichever side the driver is on.
    const bool isOtherSide = driver_.progressKind != PROGRESS_HUNTER_PREY || !IsHunter(player);
    return &player != &driver_ && !player.IsOut() && isOtherSide;
}

// The fallback ignores the minimum distance. The victim stays null when fewer than two cars are
// active.
void AITargeting::ChooseVictim(float minimumDistance)
{
    run_.victim = FindVictim(minimumDistance);
    if (!run_.victim)
        run_.victim = RandomOpponent();
}

// Prefers slower cars straight ahead, as they can be hit hardest.
Player* AITargeting::FindVictim(float minimumDistance) const
{
    const GroundMotion& own = MotionOf(driver_);
    Player* best = nullptr;
    float bestScore = 0;
    for (Player* player : GetTrackAI()->ActivePlayers())
    {
        if (!MayHunt(*player))
            continue;
        // A successful roll picks the human at once, before distance and score are looked at, and
        // ends the search.
        if (IsHuman(*player) && SharedRandom().UnitFloat() < driver_.Profile().derbyTargetPlayer)
            return player;
        const Vector3 way = OnMap(MotionOf(*player).position - own.position);
        const float distance = Length(way);
        // Callers pass 10 or 30, which also keeps the division below away from zero.
        if (distance < minimumDistance)
            continue;
        const float faster = own.groundSpeed - MotionOf(*player).groundSpeed;
        // The cosine of the angle to the car times the speed advantage, which counts in full from
        // 10. Being 5 faster than a car 60 degrees off course gives 0.5 * 0.5 = 0.25.
        float score =
            std::max(Dot(own.direction, way) / distance, 0.0f) * std::clamp(0.1f * faster, 0.0f, 1.0f);
        if (IsHuman(*player))
            score *= 1.5f;
        // Keeps the driver from wavering between similar victims: if the present one scores 0.5,
        // another needs more than 0.75.
        if (player == run_.victim)
            score += 0.25f;
        // A car scoring zero is never taken, so null comes back when all are faster or behind and
        // none is the present victim.
        if (score > bestScore)
        {
            best = player;
            bestScore = score;
        }
    }
    return best;
}

// The slowest car right in front.
Player* AITargeting::FindRamTarget() const
{
    const GroundMotion& own = MotionOf(driver_);
    Player* best = nullptr;
    float bestSpeed = 1000, bestDistance = 30;
    for (Player* player : GetTrackAI()->ActivePlayers())
    {
        if (!MayHunt(*player))
            continue;
        if (IsHuman(*player) && SharedRandom().UnitFloat() < driver_.Profile().derbyTargetPlayer)
            return player;
        const Vector3 way = MotionOf(*player).position - own.position;
        const float ahead = Dot(way, own.heading), aside = std::abs(Dot(way, own.side));
        const float speed = MotionOf(*player).groundSpeed;
        // Both limits tighten with each find: a later car must be neither faster nor further ahead
        // than the best so far. The last test keeps to a cone of about 22 degrees either side, so
        // a car 10 ahead may be at most 4 aside.
        if (speed > bestSpeed || ahead <= 2 || ahead > bestDistance || ahead < 2.5f * aside)
            continue;
        best = player;
        bestSpeed = speed;
        bestDistance = ahead;
    }
    return best;
}

Player* AITargeting::RandomOpponent() const
{
    const std::span<Player* const> players = GetTrackAI()->ActivePlayers();
    if (players.size() < 2)
        return nullptr;
    // Starts at a random place in the list and wraps round, so every car is tried once.
    const size_t first = SharedRandom().Draw() % players.size();
    for (size_t i = 0; i < players.size(); ++i)
        if (Player* player = players[(first + i) % players.size()]; MayHunt(*player))
            return player;
    // Nobody may be hunted, so any other active car serves. UpdateHunt rejects it on its next run
    // and chooses again.
    return players[first] != &driver_ ? players[first] : players[(first + 1) % players.size()];
}

void AITargeting::UpdateHunt()
{
    const TrackAI& arena = *GetTrackAI();
    const GroundMotion& own = MotionOf(driver_);
    if (!IsHunter(driver_))
        return Flee();
    const auto isAway = [&arena](const Player& victim)
    { return Length(OnMap(MotionOf(victim).position - arena.Centre())) > arena.Radius() - 2; };
    // A victim within 2 m of the arena's edge is given up too.
    if (run_.modeMs > run_.retargetMs || !run_.victim || !MayHunt(*run_.victim) || isAway(*run_.victim))
    {
        // A slow car needs a more distant victim, to have room to gain speed.
        ChooseVictim(own.groundSpeed >= 20 ? 10 : 30);
        run_.retargetMs = run_.modeMs + kRetargetMs;
        if (!run_.victim)
            return; // nobody is left until a wreck returns repaired
    }
    if (own.groundSpeed < 4)
        return SetMode(REGROUP);
    // TakeRunUp may override the aim and handbrake set by AimAtVictim, so it comes second.
    AimAtVictim();
    TakeRunUp();
    SteerThroughTraffic();
    constexpr float kRamSpeed = 25;
    // Ramming starts at 25 but ends only below 7, so the driver doesn't flip between the two
    // modes.
    if (own.groundSpeed < kRamSpeed)
        return;
    if (Player* target = FindRamTarget())
    {
        run_.victim = target;
        SetMode(RAM);
    }
}

// Away from a nearby hunter, otherwise towards the centre. At the edge of the arena, along the boards.
void AITargeting::Flee()
{
    constexpr float kNear = 50.0f, kRoom = 8.0f, kAhead = 20.0f; // m
    const TrackAI& arena = *GetTrackAI();
    const GroundMotion& own = MotionOf(driver_);
    if (own.groundSpeed < 4)
        return SetMode(REGROUP);
    const Vector3 place = OnMap(own.position);
    const Vector3 inwards = OnMap(arena.Centre()) - place;
    // Close to the centre the direction to it swings wildly, so the car keeps its heading there.
    Vector3 way = Length(inwards) > kRoom ? Normalized(inwards) : own.heading;
    float nearest = kNear;
    for (const Player* player : arena.ActivePlayers())
        if (const Vector3 from = place - OnMap(MotionOf(*player).position);
            IsHunter(*player) && !player->IsOut() && Length(from) < nearest && Length(from) > 0)
        {
            nearest = Length(from);
            way = from * (1 / nearest);
        }
    const Vector3 out = place + kAhead * way - OnMap(arena.Centre());
    // If the point 20 m ahead is too near the boards, the car follows them in the direction it
    // already faces, turned about 27 degrees inwards.
    if (Length(out) > arena.Radius() - kRoom)
    {
        const Vector3 along = Cross({0, 1, 0}, Normalized(out));
        way = Normalized((Dot(along, own.heading) > 0 ? along : -along) - 0.5f * Normalized(out));
    }
    run_.aim = place + kAhead * way;
    SteerThroughTraffic();
}

// Aims at where the victim will be, and pulls the handbrake if that is behind the car.
void AITargeting::AimAtVictim()
{
    const GroundMotion &own = MotionOf(driver_), &victim = MotionOf(*run_.victim);
    const Vector3 way = victim.position - own.position;
    const float distance = Length(way);
    // Seconds to look ahead: none within 5 m, a full second from 50 m. At 27.5 m it is 0.5, so a
    // victim doing 20 is aimed at 10 m further on.
    const float lead = std::clamp((distance - 5) / 45, 0.0f, 1.0f);
    run_.aim = OnMap(victim.position + lead * victim.velocity);
    driver_.wantsNitro = driver_.Profile().nitroUsage > 0 && Dot(way, own.heading) > 0.95f * distance;
    driver_.wantsHandbrake = own.groundSpeed > 0 && Dot(run_.aim - own.position, own.heading) < 0;
}

// The last cars in a derby could circle each other for minutes, or race side by side along the boards. So a
// driver whose victim is alongside or behind turns away from it first.
void AITargeting::TakeRunUp()
{
    constexpr size_t kLast = 3;
    constexpr float kRoom = 14.0f;
    const GroundMotion& own = MotionOf(driver_);
    const Vector3 way = OnMap(MotionOf(*run_.victim).position - own.position);
    const float distance = Length(way);
    // Applies only if the victim is more than about 45 degrees off the nose.
    if (GetTrackAI()->ActivePlayers().size() > kLast || distance >= kRoom ||
        Dot(way, own.heading) > 0.7f * distance)
        return;
    const Vector3 away = distance > 0.0f ? way * (-1 / distance) : Vector3();
    run_.aim = OnMap(own.position) + 20 * Normalized(own.heading + 0.5f * away);
    // AimAtVictim may have pulled it for a victim behind, which would cost the speed this run-up
    // is meant to gain.
    driver_.wantsHandbrake = false;
}

// Other cars push the path aside, more strongly the closer they are.
void AITargeting::SteerThroughTraffic()
{
    const GroundMotion& own = MotionOf(driver_);
    const Vector3 place = OnMap(own.position);
    const Vector3 way = run_.aim - place;
    const float distance = Length(way);
    if (distance < 1)
        return;
    const Vector3 ahead = way * (1 / distance);
    const float reach = std::min(distance, 20.0f);
    Vector3 push;
    const RaceSession& session = *GetRaceSession();
    for (int i = 0; i < session.GetNumPlayers(); ++i)
    {
        const Player& other = *session.GetPlayer(i);
        const Vector3 from = place - OnMap(MotionOf(other).position);
        const float away = Length(from);
        // Skips cars 1 m or more behind, and the victim, which would otherwise push its own hunter
        // away.
        if (&other == &driver_ || &other == run_.victim || Dot(from, ahead) >= 1 || away < 1 || away > reach)
            continue;
        const Vector3 out = from * (1 / away);
        const float facing = Dot(out, ahead);
        // Takes off 2.5 m for the cars' size. A car dead ahead, or one coming straight at this
        // one, counts as half as far, and both together as a quarter.
        float room = std::max(away - 2.5f, 0.1f);
        if (facing <= -0.95f)
            room *= 0.5f;
        if (Dot(out, MotionOf(other).direction) >= 0.95f)
            room *= 0.5f;
        Vector3 step;
        // A push straight back would shorten the path without turning it, so a sideways step is
        // added.
        if (facing <= -0.86f)
        {
            step = Cross(out, {0, 1, 0});
            if (Dot(step, ahead) > 0)
                step = -step;
        }
        // Fades to nothing at the edge of reach. With a reach of 20, a car 7.5 m away leaves room
        // 5 and pushes by 1/5 - 1/20 = 0.15.
        push += std::clamp(1 / room - 1 / reach, 0.0f, 1.0f) * (out + step);
    }
    run_.target = place + 5 * (ahead + push);
}

// Needs a victim, which UpdateHunt sets before it changes to this mode. No traffic is avoided
// here.
void AITargeting::UpdateRam()
{
    AimAtVictim();
    run_.target = run_.aim;
    if (MotionOf(driver_).groundSpeed < 7 || run_.victim->IsOut())
        SetMode(HUNT);
}

// To the side of the arena away from the other cars.
void AITargeting::EnterRegroup()
{
    Vector3 crowd;
    for (const Player* player : GetTrackAI()->ActivePlayers())
        crowd += MotionOf(*player).position;
    const TrackAI& arena = *GetTrackAI();
    // A preference of 1 means the centre itself; 0.7 in an arena of radius 100 means 30 m from it.
    const float distance = arena.Radius() * (1 - driver_.Profile().derbyFavourCenter);
    const float length = Length(crowd);
    run_.aim = OnMap(arena.Centre() - (length > 0 ? crowd * (distance / length) : Vector3{}));
    run_.target = run_.aim;
}

// The aim stays where EnterRegroup put it; only the path around traffic is renewed. Enough speed,
// five seconds or arrival ends the mode.
void AITargeting::UpdateRegroup()
{
    const GroundMotion& own = MotionOf(driver_);
    SteerThroughTraffic();
    if (own.groundSpeed > driver_.Profile().derbyExitCruiseSpeed || run_.modeMs > 5000 ||
        Length(OnMap(run_.aim - own.position)) < 5)
        SetMode(HUNT);
}
