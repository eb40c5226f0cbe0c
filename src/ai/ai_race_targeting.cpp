#include "ai/ai_player.h"
#include "ai/ai_targeting.h"
#include "app/race_status.h"
#include "core/mersenne_twister.h"
#include "vehicle/car.h"
#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

namespace
{
// Positive if b points to the right of a.
float Side(const Vector3& a, const Vector3& b)
{
    return Cross(a, b).y;
}

float SpeedAhead(const Car& car)
{
    return std::max(Dot(car.body.linearVelocity, car.body.pose.Row(2)), 0.0f);
}

// How much of the line from a to b is visible past an obstacle in that direction, in metres from a.
float VisibleLength(const Vector3& eye, const Vector3& direction, const Vector3& a, const Vector3& b)
{
    const auto onMap = [](const Vector3& v) { return Vector3{v.x, v.z, 0}; };
    float ray = 0, share = 0;
    if (!IntersectRaySegment2D(onMap(eye), onMap(a), onMap(b), onMap(direction), ray, share))
        return 0;
    return share * std::hypot(b.x - a.x, b.z - a.z);
}
} // namespace

float AITargeting::LookAheadDistance() const
{
    const AIProfile& profile = driver_.Profile();
    const AILaneMap& lanes = driver_.laneMap;
    float distance = profile.lookAheadModifier * SpeedAhead(*driver_.car);
    if (run_.mode == OVERTAKE)
        distance *= 0.66f;
    else if (run_.mode == BUMP)
        distance *= 0.3f;
    distance += profile.lookAheadMin;
    if (run_.mode == BUMP)
        distance *= 0.7f;
    const float recovering = run_.isRecovering ? std::abs(driver_.progress.lineOffset) : 0;
    if (run_.mode == START)
        return std::min(distance + recovering, profile.lookAheadMax);
    distance = distance * (1 - 0.2f * lanes.spread) + recovering;
    return std::max(std::min({distance, profile.lookAheadMax, lanes.lookAhead}), profile.lookAheadMin);
}

// Follows the racing line as far as it is visible between the borders, as if looking through a bent tube. In
// a tight corner this aims at the inside.
AITargeting::RoadPoint AITargeting::FindVisiblePoint(float distance) const
{
    const TrackProgress& progress = driver_.progress;
    const Vector3& eye = progress.motion.position;
    AISection* section = progress.section;
    distance += progress.along * section->length;
    if (distance <= section->length)
        return {section, distance / section->length};

    distance -= section->length;
    section = driver_.SectionAfter(*section);
    Vector3 left = section->leftPoint - eye, right = section->rightPoint - eye;
    while (distance > section->length)
    {
        AISection* const next = driver_.SectionAfter(*section);
        const Vector3 line = next->racingPoint - eye;
        const bool isLeftHidden = Side(left, line)<0, isRightHidden = Side(right, line)> 0;
        if (isLeftHidden || isRightHidden)
        {
            distance =
                VisibleLength(eye, isLeftHidden ? left : right, section->racingPoint, next->racingPoint);
            break;
        }
        const auto narrows = [&](const Vector3& border, int side)
        {
            const bool isInView = Side(left, border) > 0 && Side(right, border) < 0;
            const bool isBeside = Side(progress.motion.direction, border) * static_cast<float>(side) > 0;
            return isInView && (isBeside || section->cornerSign == side);
        };
        const Vector3 nextLeft = next->leftPoint - eye, nextRight = next->rightPoint - eye;
        if (narrows(nextLeft, -1))
            left = nextLeft;
        if (narrows(nextRight, 1))
            right = nextRight;
        distance -= section->length;
        section = next;
    }
    return {section, std::min(distance / section->length, 1.0f)};
}

// Off the grid side by side, each car in its own lane, until the first corner.
void AITargeting::UpdateStart()
{
    const TrackProgress& progress = driver_.progress;
    if (!progress.section)
        run_.target = progress.motion.position + 10 * progress.motion.heading;
    else
    {
        const RoadPoint point = FindVisiblePoint(LookAheadDistance());
        run_.target = point.section->LanePointAt(point.along, run_.lane);
        AimPastObstacle();
    }
    const int ahead = progress.section ? progress.section->next->cornerSign : 0;
    if (run_.modeMs >= run_.startMs || !progress.section || (ahead != 0 && ahead != run_.startCornerSign))
        SetMode(RACE);
}

void AITargeting::UpdateRace()
{
    if (driver_.progress.section)
        AimAlongRoad();
    if (const Mode mode = ChooseRaceMode(); mode != run_.mode)
        SetMode(mode);
    run_.usesNitro = WantsNitro();
    driver_.wantsNitro |= run_.usesNitro;
    if (driver_.progress.section)
        ChooseBoldness();
    constexpr float kLaneChange = 0.005f; // share of the track's width per step
    if (!run_.isRecovering)
        run_.lane += std::clamp(run_.laneGoal - run_.lane, -kLaneChange, kLaneChange);
}

void AITargeting::AimAlongRoad()
{
    const RoadPoint point = FindVisiblePoint(LookAheadDistance());
    const AISection& section = *point.section;
    const auto lateral = [&](float AISection::*field)
    {
        return CatmullRom(section.prev->*field, section.*field, section.next->*field,
                          section.next->next->*field, point.along);
    };
    float lowest = lateral(&AISection::minLateral), highest = lateral(&AISection::maxLateral);
    float line = lateral(&AISection::racingLateral);

    // Next to the racing line the driver can overtake or block.
    const int bend = driver_.progress.section->nextCornerSign < 0 ? -1 : 1;
    const float carWidth = 2 * driver_.car->shape.box.half.x / section.width;
    if (run_.mode == OVERTAKE)
        line += static_cast<float>(bend) * 3 * carWidth;
    else if (run_.mode == BLOCK)
        line += static_cast<float>(bend) * 2 * carWidth;
    else if (run_.mode == BUMP && driver_.laneMap.neighbourSide != 0)
    {
        lowest = 0;
        highest = 1;
    }
    if (lowest >= highest)
    {
        highest = highest <= 0 ? 0.1f : highest;
        lowest = 0.9f * highest;
    }
    line = std::clamp(line, lowest, highest);
    run_.laneGoal =
        driver_.laneMap.ChooseLateral(driver_.OnRoad(), lowest, highest, driver_.progress.across, line);
    run_.target = section.LanePointAt(point.along, run_.lane);
    AimPastObstacle();
}

// Steers round a stationary car, on whichever side this car already is. From right behind it the outside is
// better, as others from the grid pass on the inside.
void AITargeting::AimPastObstacle()
{
    const auto& obstacle = driver_.laneMap.obstacle;
    if (!obstacle)
    {
        run_.obstacleSide = 0;
        return;
    }
    constexpr float kRoom = 0.6f, kToBorder = 1.0f; // m beside either car
    const float width = driver_.progress.section->width;
    const float room = (driver_.car->shape.box.half.x + kRoom) / width;
    const float left = obstacle->low - room, right = obstacle->high + room;
    if (run_.obstacleSide == 0)
    {
        const float middle = (obstacle->low + obstacle->high) / 2;
        const float border = room + kToBorder / width;
        const bool isOnRight = driver_.progress.across + 0.1f * (middle - 0.5f) > middle;
        run_.obstacleSide = left < border || (isOnRight && right < 1 - border) ? 1 : -1;
    }
    run_.lane = run_.laneGoal = run_.obstacleSide > 0 ? right : left;
    constexpr float kNearest = 6.0f; // m
    const RoadPoint beside = FindVisiblePoint(std::max(obstacle->distance, kNearest));
    run_.target = beside.section->LanePointAt(beside.along, run_.lane);
}

AITargeting::Mode AITargeting::ChooseRaceMode() const
{
    const AIProfile& profile = driver_.Profile();
    const AILaneMap& lanes = driver_.laneMap;
    const int32_t clock = GetRaceStatus().clock;
    const bool isReady = run_.cooldownMs == 0;
    Mode mode = run_.mode;
    if (mode == RACE)
    {
        if (isReady && clock > 15'000 && lanes.pressureBehind > 0.5f &&
            SharedRandom().UnitFloat() < profile.blockAggression)
            mode = BLOCK;
    }
    else if (mode == OVERTAKE ? lanes.pressureAhead < 0.001f
             : mode == BLOCK  ? lanes.pressureBehind < 0.001f || lanes.left.isBlocked || lanes.right.isBlocked
                              : run_.modeMs > 5000 || (run_.modeMs > 1500 && lanes.neighbourSide == 0))
        mode = RACE;

    if (mode != BUMP && lanes.pressureAhead > 1 - profile.overtakeAggression)
        mode = OVERTAKE;
    if (clock > 10'000 && driver_.progress.motion.groundSpeed > 10 && isReady && lanes.neighbourSide != 0 &&
        driver_.progress.section && SharedRandom().UnitFloat() < profile.bumpAggression)
        mode = BUMP;
    return mode;
}

// The longer another car is in the way, the later the driver brakes and the less grip they expect.
void AITargeting::ChooseBoldness()
{
    const float aggression = driver_.Profile().aggression;
    const bool isTight = driver_.progress.section->cornerMinRadius < 40;
    if (run_.mode == RACE)
    {
        run_.brake.goal = run_.grip.goal = 0.5f;
        run_.brake.rate = run_.grip.rate = 0;
        return;
    }
    const float rate = aggression * (run_.mode == BUMP ? 0.005f : 0.0025f);
    run_.brake.rate += rate;
    run_.grip.rate += rate;
    if (run_.mode == BUMP)
        run_.brake.goal = run_.grip.goal = 1;
    else if (isTight)
        run_.brake.goal = run_.grip.goal = 0.6f;
    else if (run_.mode == OVERTAKE)
        run_.brake.goal = run_.grip.goal = 1;
    else
    {
        run_.brake.goal = 0.75f;
        run_.grip.goal = 0.8f;
    }
}

// On straights, with all wheels on the ground. Once started, the nitro stays on.
bool AITargeting::WantsNitro()
{
    constexpr int kFarthest = 10; // sections
    const AIProfile& profile = driver_.Profile();
    const TrackProgress& progress = driver_.progress;
    const Car& car = *driver_.car;
    const bool isGrounded =
        std::ranges::all_of(car.wheels, [](const Wheel& wheel) { return wheel.contact.inContact; });
    if (run_.nitroWaitMs > 0 || driver_.behaviour.Brake() > 0.01f || !isGrounded || driver_.IsOnLastStretch())
        return false;
    if ((run_.mode != RACE && run_.mode != OVERTAKE) || !progress.section ||
        progress.motion.groundSpeed < 28 || Dot(progress.section->direction, car.body.pose.Row(2)) < 0)
        return false;
    const AISection* section = progress.section;
    for (int i = 0; i < std::min(profile.nitroScan, kFarthest); ++i, section = driver_.SectionAfter(*section))
        if (section->cornerMinRadius < 80)
            return false;

    if (run_.usesNitro)
        return true;
    const CarEngine& engine = car.drivetrain.engine;
    float mood = run_.mode == OVERTAKE ? profile.nitroUsage * 0.5f : 0;
    if (engine.nitroReserve > engine.Params().nitroStorage * 0.5f)
        mood += profile.nitroUsage * 0.5f;
    if (mood + SharedRandom().UnitFloat() > 1 - profile.nitroUsage)
        return true;
    run_.nitroWaitMs = 5000;
    return false;
}
