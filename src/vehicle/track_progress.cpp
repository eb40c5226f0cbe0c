#include "vehicle/track_progress.h"

#include "app/event_ids.h"
#include "app/event_manager.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/race_track.h"
#include "world/track_ai.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr int32_t kReportMs = 500;
constexpr float kGateDepth = 3.0f; // m, ahead of a gate's line and behind it

Vector3 InPlane(const Vector3& v)
{
    return {v.x, 0.0f, v.z};
}

Vector3 DirectionInPlane(const Vector3& v, const Vector3& otherwise)
{
    const Vector3 flat = InPlane(v);
    return LengthSq(flat) > 1e-5f ? Normalized(flat) : otherwise;
}
} // namespace

void TrackProgress::UpdateMotion(const Car& car)
{
    const Matrix4& pose = car.body.pose;
    const Vector3 before = motion.velocity;
    motion.position = pose.Translation();
    motion.velocity = car.body.linearVelocity;
    motion.acceleration = 0.25f * motion.acceleration + 75.0f * (motion.velocity - before);
    // A car on its nose or tail heads where its roof points.
    const bool isUpright = std::fabs(pose.Row(2).y) < 0.99f;
    motion.heading = DirectionInPlane(pose.Row(isUpright ? 2 : 1), motion.heading);
    motion.side = DirectionInPlane(pose.Row(0), motion.side);
    motion.groundSpeed = Length(InPlane(motion.velocity));
    motion.direction = motion.groundSpeed > 1.0f ? Normalized(InPlane(motion.velocity)) : motion.heading;
    motion.steeringDirection =
        DirectionInPlane(car.GetWheelDirection(0) + car.GetWheelDirection(1), motion.steeringDirection);
}

int TrackProgress::GateIndex(int gatesPassed, bool reversed, int gates)
{
    const auto wrapped = [gates](int i) { return (i % gates + gates) % gates; };
    return reversed ? gates - 1 - wrapped(gatesPassed + 1) : wrapped(gatesPassed);
}

const SplitPoint& TrackProgress::Gate(const RaceTrack& track, int passed) const
{
    return track.splitPoints[GateIndex(passed, reversed, static_cast<int>(track.splitPoints.size()))];
}

// Metres since the finish line, in this lap's direction.
float TrackProgress::SinceFinish(const RaceTrack& track, float distance) const
{
    const float length = GetTrackAI()->TrackLength();
    const float finish = track.splitPoints.empty() ? 0.0f : track.splitPoints.back().trackDistance;
    const float since = std::fmod((reversed ? finish - distance : distance - finish) + length, length);
    return since < 0.0f ? since + length : since;
}

void TrackProgress::UpdatePosition(Player& player, const RaceTrack& track)
{
    if (player.ejectionMode == EJECTION_LAUNCH)
        return; // stunts have no AI road
    const bool isRace = player.progressKind == PROGRESS_RACE || player.progressKind == PROGRESS_PONG_RACE;
    // A wreck that slides over the line has not finished.
    if (isRace && !player.IsOut())
        UpdateGates(player, track);
    FollowSection(player, track);
    if (!section)
    {
        lineOffset = alongSpeed = acrossSpeed = 0.0f;
        sectionSteps = 0;
        return;
    }
    MeasurePlace(*player.car);
    MeasureProgress(track);
}

void TrackProgress::UpdateGates(Player& player, const RaceTrack& track)
{
    const int32_t clock = GetEventManager()->currentRaceTime;
    if (clock - lastReport_ >= kReportMs)
    {
        lastReport_ = clock;
        player.Tell(EVENT_PLAYER_PROGRESS, EventFloat(progress));
    }
    if (track.splitPoints.empty())
        return;

    const SplitPoint& gate = Gate(track, gates);
    const Vector3 way = InPlane(motion.position - gate.position);
    const float behindLine = Dot(way, gate.forward);
    const bool isNear =
        LengthSq(way) <= gate.halfWidth * gate.halfWidth && std::fabs(behindLine) < kGateDepth;
    const bool wasNear = std::exchange(isNearGate_, isNear);
    const float before = std::exchange(behindGate_, behindLine);
    if (isNear && wasNear && behindLine * before <= 0.001f)
        PassGate(player, track, gate);
}

// A lap needs all its gates in order. The last one is the finish line.
void TrackProgress::PassGate(Player& player, const RaceTrack& track, const SplitPoint& gate)
{
    if (!section)
        lastSection = GetTrackAI()->GetSection(gate.sectionIndex);
    isNearGate_ = false;
    player.Tell(EVENT_PLAYER_SPLIT, ++gates);
    if (gates % static_cast<int>(track.splitPoints.size()) != 0)
        return;

    const int32_t clock = GetEventManager()->currentRaceTime;
    reversed ^= player.progressKind == PROGRESS_PONG_RACE;
    player.Tell(EVENT_PLAYER_LAP, ++lap);
    player.Tell(EVENT_PLAYER_LAP_TIME, clock - lapStart);
    lapStart = clock;
    if (lap == player.laps)
        player.Tell(EVENT_PLAYER_FINISHED, clock);
}

// Players who cut through the woods are found again up to their next gate; they cannot gain more than that.
float TrackProgress::SearchWindow(const Player& player, const RaceTrack& track) const
{
    constexpr float kLeast = 100.0f; // m, and all that computer drivers get
    if (player.GetType() != PLAYERTYPE_LOCAL || track.splitPoints.empty())
        return kLeast;
    float toGate = SinceFinish(track, Gate(track, gates).trackDistance) - SinceFinish(track, routeDistance);
    if (toGate < 0.0f)
        toGate += GetTrackAI()->TrackLength();
    return std::max(toGate, kLeast);
}

void TrackProgress::FollowSection(const Player& player, const RaceTrack& track)
{
    TrackAI& road = *GetTrackAI();
    road.sectorTree.acceptanceWindow = SearchWindow(player, track);
    if (lastSection && lastSection->route->isReversed != reversed)
        lastSection = lastSection->opposite; // a lap in the other direction has just begun
    AISection* found = road.FindSection(motion.position, lastSection, road.TrackLength());
    ++sectionSteps;
    if (found && found != lastSection)
        sectionSteps = 0;
    if (found && found != section)
        previousSection = section ? section : lastSection;
    section = found;
    if (!found)
        return;
    lastSection = found;
    found->visited |= player.GetType() == PLAYERTYPE_LOCAL;
}

void TrackProgress::MeasurePlace(const Car& car)
{
    const Vector3& place = motion.position;
    const Vector3 halfWidth = motion.side * car.shape.box.half.x;
    along = section->AlongAt(place);
    across = section->AcrossAt(place);
    acrossLeft = section->AcrossAt(place - halfWidth);
    acrossRight = section->AcrossAt(place + halfWidth);
    lineOffset = section->LateralOffset(place);
    alongSpeed = Dot(motion.velocity, section->direction);
    acrossSpeed = Dot(motion.velocity, section->directionSide);
    routeDistance = along * section->length + section->distance;
    if (reversed)
        routeDistance = GetTrackAI()->TrackLength() - routeDistance;
}

// Near the finish line, the lap number and the position do not change at the same moment. If they disagree by
// half a lap, the gates passed decide the lap.
void TrackProgress::MeasureProgress(const RaceTrack& track)
{
    const float length = GetTrackAI()->TrackLength();
    const float lapStartDistance = static_cast<float>(lap) * length;
    const float before = progress;
    progress = lapStartDistance + SinceFinish(track, routeDistance);
    if (std::fabs(progress - before) > 0.5f * length && !track.splitPoints.empty())
    {
        const bool passedAny = gates % static_cast<int>(track.splitPoints.size()) != 0;
        const float from =
            lapStartDistance + (passedAny ? SinceFinish(track, Gate(track, gates - 1).trackDistance) : 0);
        float to = lapStartDistance + SinceFinish(track, Gate(track, gates + 1).trackDistance);
        if (to < from)
            to += length;
        if (progress < from)
            progress += length;
        else if (progress > to)
            progress -= length;
    }
    lapProgress = std::fmod(progress, length);
    if (lapProgress < 0.0f)
        lapProgress += length;
}

// Leaving the track counts where the stage's map says so, and until the player is back between the last gate
// passed and the next one.
void TrackProgress::UpdateCourse(const RaceTrack& track, bool isOffMap)
{
    wrongWay = section && previousSection == section->next && Dot(motion.heading, section->direction) < 0.0f;

    if (offCourse && section)
        offCourse = isOffMap && !IsOnCourse(*section);
    else if (!offCourse && isOffMap && !section && lastSection && !track.splitPoints.empty())
    {
        offCourse = true;
        const int back = track.splitPoints.size() > 3 ? 2 : 1;
        courseStart_ = Gate(track, gates - back).sectionIndex;
        courseEnd_ = Gate(track, gates).sectionIndex;
    }
}

bool TrackProgress::IsOnCourse(const AISection& place) const
{
    const AISection* on = reversed ? place.opposite : &place;
    if (on->route->index != 0 && on->route->sections.front().partner)
        on = on->route->sections.front().partner; // a side road counts as the point where it branches off
    const int index = on->index;
    const int from = reversed ? courseEnd_ + 1 : courseStart_, to = reversed ? courseStart_ : courseEnd_ - 1;
    return from <= to ? index >= from && index <= to : index >= from || index <= to;
}
