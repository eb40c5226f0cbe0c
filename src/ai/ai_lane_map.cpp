/*
 * Turns the cars around one driver into a choice of position across the track. Update rates 32
 * slots across the width by the cars ahead and behind, while AnalyseTraffic works out how far
 * neighbours let the car move sideways, which sides are blocked and what stands in the way.
 * ChooseLateral combines the two, so both must have run for the current step. Most results are
 * rebuilt each step, but the two pressures carry over and build up or fade gradually.
 */
#include "ai/ai_lane_map.h"

#include "world/ai_section.h"

#include <algorithm>
#include <cmath>

namespace
{
// m; a car this close ahead counts as reached
constexpr float kCarLength = 3.0f;
constexpr float kSoon = 2.0f; // s; any later contact is ignored

// Distance to the other car the shorter way round the lap, negative if it is behind.
float DistanceTo(const RoadUser& self, const RoadUser& other, float trackLength)
{
    // On a lap of 1000 m, a car at 10 seen from 990 gives -980, which becomes 20 ahead.
    const float distance = other.lapProgress - self.lapProgress;
    if (distance > trackLength / 2)
        return distance - trackLength;
    return distance < -trackLength / 2 ? distance + trackLength : distance;
}

// Seconds until a slower car ahead is reached, at most kSoon. `speed` is the other car's relative to this
// one.
float TimeToContact(float distance, float speed)
{
    // Returning kSoon means that no contact is expected. Cars nearer than a car's length are left
    // to the tests on the gap.
    if (distance <= kCarLength || distance >= 60.0f || speed >= 1.0f)
        return kSoon;
    // The extra 1 m/s makes a car at equal speed count as being caught, and keeps the divisor
    // above zero. At 13 m and -9 m/s the result is 10 / 10 = 1 s.
    return std::min((distance - kCarLength) / (1.0f - speed), kSoon);
}

// Rounds to the nearest slot border, so the result can equal `slots` at the right edge.
int ToSlot(float lateral, int slots)
{
    return static_cast<int>(std::lrint(lateral * static_cast<float>(slots)));
}
} // namespace

// Another car on the same route, relative to this one.
struct AILaneMap::Encounter
{
    // Only references are held, so an encounter must not outlive the cars it was made from.
    const RoadUser& self;
    const RoadUser& other;
    float distance; // m ahead
    float speed;    // m/s, the other car's relative to this one

    // Metres of track between the two cars.
    float Gap() const { return distance - self.front - other.rear; }
    // A car at exactly the same position counts as on the right, so each car belongs to one side.
    bool IsOnRight() const { return self.across <= other.across; }
    // In a corner, only a car on the inside is in the way.
    bool IsInside(const AISection& section) const
    {
        // A positive sign is a corner to the right.
        return section.cornerSign > 0 ? other.across > self.across : other.across < self.across;
    }
    // Whether the cars will be on the same part of the track's width.
    bool WillOverlap(float seconds) const
    {
        // Dividing by the width turns m/s into shares of the track: 2 m/s on a 10 m track for 0.5
        // s is 0.1.
        const float own = self.acrossSpeed / self.section->width * seconds;
        const float others = other.acrossSpeed / other.section->width * seconds;
        return other.acrossLow + others <= self.acrossHigh + own &&
               self.acrossLow + own < other.acrossHigh + others;
    }
};

// Also clears the pressures and isBlocking, which survive from step to step otherwise.
void AILaneMap::Reset()
{
    *this = {};
}

std::span<AILaneMap::Slot> AILaneMap::SlotsOf(const RoadUser& user)
{
    // A car from 0.40 to 0.55 covers slots 13 to 17, as the end is exclusive. One wholly beyond a
    // border gets an empty span.
    const int first = std::clamp(ToSlot(user.acrossLow, kSlots), 0, kSlots);
    const int end = std::clamp(ToSlot(user.acrossHigh, kSlots), first, kSlots);
    return {slots_.begin() + first, slots_.begin() + end};
}

void AILaneMap::Update(const RoadUser& self, std::span<const RoadUser> others, float trackLength)
{
    slots_.fill({});
    for (const RoadUser& other : others)
    {
        if (!other.section)
            continue;
        const float distance = DistanceTo(self, other, trackLength);
        const float speed = other.alongSpeed - self.alongSpeed;
        const float time = TimeToContact(distance, speed);
        for (Slot& slot : SlotsOf(other))
            slot.timeToContact = std::min(slot.timeToContact, time);
        // Cars ahead count up to 40 m. Those behind count up to 20 m, and only if they are closing
        // in or less than 1 m/s slower.
        if (distance > 0 && distance < 40)
            NoteAhead(other, distance, speed, time < kSoon);
        else if (distance > -20 && distance <= 0 && speed > -1)
            NoteFollower(other, distance, speed);
    }
    for (Slot& slot : slots_)
    {
        slot.value = slot.approach * slot.proximity;
        // A driver who blocks gains from lanes where followers are closing in, but not from lanes
        // already spoilt by a car ahead.
        if (isBlocking && slot.value >= 0)
            slot.value += slot.followerClosing * slot.followerProximity;
    }
}

void AILaneMap::NoteAhead(const RoadUser& user, float distance, float speed, bool isOnCourse)
{
    const float proximity = (40 - distance) * 0.025f;
    // The neutral point is a car 2 m/s faster. One 10 m/s faster rates 1, one at equal speed -0.4,
    // and one 3 m/s slower -1.
    const float faster = speed - 2;
    const float approach =
        isOnCourse ? -1.0f : std::clamp(faster * (faster > 0 ? 0.125f : 0.2f), -1.0f, 1.0f);
    // A car about to be reached ranks as the worst case at any distance, so it replaces whatever
    // the slot held. The slot still stores its real proximity.
    const float value = isOnCourse ? -1.0f : proximity * approach;
    for (Slot& slot : SlotsOf(user))
    {
        slot.freeDistance = std::min(slot.freeDistance, distance);
        // Zero means nothing noted yet; otherwise the lower value wins.
        const float noted = slot.approach * slot.proximity;
        if (noted == 0 || noted > value)
        {
            slot.proximity = proximity;
            slot.approach = approach;
        }
    }
}

void AILaneMap::NoteFollower(const RoadUser& user, float distance, float speed)
{
    // Rises from 0 at 20 m behind to 1 alongside. Each slot keeps its nearest follower.
    const float proximity = (distance + 20) * 0.05f;
    for (Slot& slot : SlotsOf(user))
        if (slot.followerProximity < proximity)
        {
            slot.followerProximity = proximity;
            // Positive, as callers only pass speeds above -1. It has no upper limit: a follower 9
            // m/s faster gives 2.
            slot.followerClosing = (speed + 1) * 0.2f;
        }
}

void AILaneMap::AnalyseTraffic(const RoadUser& self, std::span<const RoadUser> others, float trackLength)
{
    // The heading turned a quarter to the right: facing +z gives +x. Each side steers straight
    // outwards until Avoid finds a car to run parallel to.
    const Vector3 side{self.heading.z, 0, -self.heading.x};
    left = {false, 0, -side};
    right = {false, 0, side};
    lowerLimit_ = 0;
    upperLimit_ = 1;
    sidePush = 0;
    neighbourSide = 0;
    neighbourLateral = 0;
    obstacle.reset();

    bool isSomebodyAhead = false, isBlocked = false, isPressed = false;
    float soonest = kSoon;
    for (const RoadUser& other : others)
    {
        // Positions across the track can only be compared on the same route. The driver's own
        // section must not be null here.
        if (!other.section || other.section->route != self.section->route)
            continue;
        const Encounter meeting{self, other, DistanceTo(self, other, trackLength),
                                other.alongSpeed - self.alongSpeed};
        const float distance = meeting.distance, speed = meeting.speed;
        isSomebodyAhead |= distance > 0 && distance < 18;
        isBlocked |= distance > 0 && distance < 15 && speed < 0;
        isPressed |= distance > -15 && distance < -3 && speed > -1;

        const float time = TimeToContact(distance, speed);
        if (time < kSoon)
        {
            // Limits come from two cases: cars that will overlap sideways on contact, and, below,
            // cars that already overlap lengthwise.
            if (meeting.WillOverlap(time))
                LimitBy(meeting);
            soonest = std::min(soonest, time);
        }
        if (meeting.Gap() < -0.1f && distance > -2)
            LimitBy(meeting);
        NoteNeighbour(meeting);
        Avoid(meeting);
        NoteObstacle(meeting);
    }

    // Per step: a slower car within 15 m fills the pressure in 100 steps, and an empty road drains
    // it as fast. With somebody ahead who isn't slower, it drains four times more slowly.
    const float ahead = isBlocked ? 0.01f : isSomebodyAhead ? -0.0025f : -0.01f;
    pressureAhead = std::clamp(pressureAhead + ahead, 0.0f, 1.0f);
    // Fills in 25 steps but takes 200 to fade, so a driver stays under pressure for a while after
    // the follower drops back.
    pressureBehind = std::clamp(pressureBehind + (isPressed ? 0.04f : -0.005f), 0.0f, 1.0f);
    // With contact in 1 s at 50 m/s, this is 50 m and the spread is 0.5. Without any contact they
    // are 100 and 0.
    lookAhead = soonest < kSoon ? soonest * self.alongSpeed : 100.0f;
    spread = 1 - soonest / kSoon;
}

// Limits only ever tighten, so the order of the cars doesn't matter.
void AILaneMap::LimitBy(const Encounter& meeting)
{
    if (meeting.IsOnRight())
        upperLimit_ = std::min(upperLimit_, meeting.other.acrossLow);
    else
        lowerLimit_ = std::max(lowerLimit_, meeting.other.acrossHigh);
}

void AILaneMap::NoteNeighbour(const Encounter& meeting)
{
    const RoadUser &self = meeting.self, &other = meeting.other;
    if (meeting.distance <= -1 || meeting.distance >= 0)
        return;
    // Measured in metres, because the two cars may be on sections of different width.
    const float metres = other.section->width * other.across - self.section->width * self.across;
    const float best = neighbourSide == 0 ? 0 : std::abs(neighbourLateral - self.across);
    if (std::abs(metres) >= 6 || std::abs(other.across - self.across) <= best)
        return;
    neighbourLateral = other.across;
    neighbourSide = meeting.IsOnRight() ? 1 : -1;
}

void AILaneMap::NoteObstacle(const Encounter& meeting)
{
    constexpr float kNear = 15.0f, kTouching = 0.5f, kRoom = 0.5f;    // m
    constexpr float kStanding = 2.0f, kPushed = 10.0f, kFast = 14.0f; // m/s
    const RoadUser &self = meeting.self, &other = meeting.other;
    const float distance = meeting.distance, gap = meeting.Gap();
    const float room = kRoom / self.section->width;
    // Half a metre is added on either side, so a car that would only just be missed counts too.
    const bool isInTheWay =
        other.acrossLow < self.acrossHigh + room && self.acrossLow < other.acrossHigh + room;
    const bool isNext = distance > 0 && distance < (obstacle ? obstacle->distance : kNear);
    // A car touching this one may be moving because it is being pushed, so it still counts as an
    // obstacle up to 10 m/s.
    const bool stands = std::abs(other.alongSpeed) < (gap < kTouching ? kPushed : kStanding);
    if (isInTheWay && isNext && stands && self.alongSpeed < kFast)
        obstacle = {distance, gap, other.acrossLow, other.acrossHigh};
}

void AILaneMap::Avoid(const Encounter& meeting)
{
    constexpr float kRoom = 0.07f; // of the track's width; cars further apart ignore each other
    const RoadUser &self = meeting.self, &other = meeting.other;
    if (self.acrossLow - other.acrossHigh > kRoom || other.acrossLow - self.acrossHigh > kRoom)
        return;
    const float distance = meeting.distance, gap = meeting.Gap();
    // Depends on the gap lengthwise, from 0 at 1 m to 1 when the bumpers meet: 0.25 m gives 0.75.
    if (gap >= -0.3f && gap < 1)
        sidePush = std::max(sidePush, 1 - std::max(gap, 0.0f));

    const bool isClose = (meeting.speed <= 0 || gap <= 0.2f) && distance > -3.5f && gap < 1;
    if (!isClose)
        return;
    if (distance <= 0)
    {
        // A car behind looks after itself, unless it is alongside on the inside of a corner.
        const bool reachesUp = distance > -other.Length();
        // On a straight, cars level or behind are therefore ignored here.
        if (!reachesUp || self.section->cornerSign == 0 || !meeting.IsInside(*self.section))
            return;
    }
    else if (distance <= self.Length() && !other.isHuman && other.section->cornerSign != 0 &&
             !meeting.IsInside(*other.section))
        return;
    // Oncoming cars are left out, as running parallel to them makes no sense.
    if (Dot(self.direction, other.direction) < 0)
        return;

    // Strength is 1 when the centres are level and 0 when bumper meets bumper. With 2 m to each
    // end, a centre 1 m ahead gives 1 - 1/4 = 0.75.
    Side& toSide = meeting.IsOnRight() ? right : left;
    toSide.strength =
        std::max(toSide.strength, std::min(1 - std::abs(distance) / (self.front + other.rear), 1.0f));
    // Steer parallel to a car that is not moving away.
    const float away = other.acrossSpeed - self.acrossSpeed;
    // `away` is positive to the right, so its sign means the opposite on the left. A car on the
    // right must part at 0.5 m/s or more, one on the left at 1 m/s, or that side is blocked.
    if (Dot(self.heading, other.direction) > 0 && (meeting.IsOnRight() ? away < 0.5f : away > -1))
    {
        toSide.direction = other.direction;
        toSide.isBlocked = true;
    }
}

float AILaneMap::ChooseLateral(const RoadUser& self, float min, float max, float current, float desired)
{
    if (isBlocking)
        FavourLane(self, desired);

    // The present position always stays within these limits, so traffic alone never forces the car
    // to move aside.
    float low = left.isBlocked ? current : std::min(lowerLimit_, current);
    float high = right.isBlocked ? current : std::max(upperLimit_, current);
    // The caller's range beats traffic: with a maximum of 0.8 and a low of 0.85, both ends become
    // 0.8. It needs min <= max.
    if (low > max)
        low = high = max;
    else if (high < min)
        low = high = min;
    else
    {
        low = std::max(low, min);
        high = std::min(high, max);
    }
    desired = std::clamp(desired, low, high);
    // Only this path returns the desired position exactly; the search below gives the middle of a
    // slot.
    if (!isBlocking && IsClear())
        return desired;

    // The low slot is capped so that a position on the right border still names a valid slot. The
    // high one is an exclusive end and may be kSlots.
    const int lowSlot = std::min(ToSlot(low, kSlots), kSlots - 1), highSlot = ToSlot(high, kSlots);
    const auto slotOf = [&](float lateral)
    { return std::clamp(ToSlot(lateral, kSlots), lowSlot, std::min(highSlot, kSlots - 1)); };
    const int best =
        BestSlot(lowSlot, highSlot, slotOf(current), slotOf(desired), self.section->nextCornerSign);
    // The half picks the slot's middle: slot 16 gives 16.5 / 32, about 0.516.
    return (static_cast<float>(best) + 0.5f) / kSlots;
}

// Changes the slots themselves, so the bonus lasts until Update refills them and would add up if
// called twice in one step.
void AILaneMap::FavourLane(const RoadUser& self, float lateral)
{
    const float half = (self.acrossHigh - self.acrossLow) / 2;
    RoadUser lane;
    lane.acrossLow = lateral - half;
    lane.acrossHigh = lateral + half;
    for (Slot& slot : SlotsOf(lane))
        slot.value = std::min(slot.value + 0.25f, 1.0f);
}

bool AILaneMap::IsClear() const
{
    // Checks the whole width, not only the allowed range, so trouble in a far lane also starts the
    // search.
    return std::ranges::none_of(
        slots_, [](const Slot& slot)
        { return (slot.freeDistance < 15 && slot.value < 0) || slot.timeToContact < 1; });
}

float AILaneMap::SumSlots(int middle) const
{
    float sum = 0;
    // Includes both neighbours, so a good slot beside a bad one scores less. At the borders only
    // two slots are added.
    for (int i = std::max(middle - 1, 0); i <= std::min(middle + 1, kSlots - 1); ++i)
        sum += slots_[i].value;
    return sum;
}

// Tries the inside of the next corner first, or the right if there is no corner.
int AILaneMap::BestSlot(int low, int high, int current, int desired, int nextCornerSign) const
{
    const int firstWay = nextCornerSign < 0 ? -1 : 1;
    int best = low, bestCost = kSlots + 1;
    float bestScore = -1000;
    // Both passes start at the desired slot and move outwards, stopping before `high`. If the
    // range is empty, `low` is the answer.
    for (const int way : {firstWay, -firstWay})
        for (int slot = desired; way > 0 ? slot < high : slot >= low; slot += way)
        {
            const float score = SumSlots(slot);
            // Whole-number halves make one slot's difference free. With current 10 and desired 14,
            // slots 14 and 15 both cost 2, so on equal scores the one found first stays.
            const int cost = std::abs(slot - current) / 2 + std::abs(slot - desired) / 2;
            if (score > bestScore || (score == bestScore && cost < bestCost))
            {
                best = slot;
                bestScore = score;
                bestCost = cost;
            }
        }
    return best;
}
