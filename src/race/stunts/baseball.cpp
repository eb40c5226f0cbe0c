#include "app/translator.h"
#include "core/mapped_property.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_games.h"
#include "race/stunts/stunt_place.h"
#include "vehicle/car.h"
#include "vehicle/player.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
constexpr uint16_t kBatSurface = 45;
constexpr int kHomeRunPoints = 50;

float LevelDistance(const Vector3& a, const Vector3& b)
{
    return std::hypot(a.x - b.x, a.z - b.z);
}

// A log across the lane. One spot is best to hit: facing the thrower and slightly upwards.
class Bat
{
public:
    Bat() = default;
    explicit Bat(const StuntPlace& place)
        : left_(place.Mark("dummy_baseball_area_left")), right_(place.Mark("dummy_baseball_area_right"))
    {
        const Vector3 hit = place.Mark("dummy_baseball_area_hit"), best = NearestTo(hit);
        const Vector3 useless = place.Mark("dummy_baseball_area_up");
        bestSide_ = Normalized(hit - best);
        bestAlong_ = Length(best - left_);
        leastCosine_ = Dot(bestSide_, Normalized(useless - NearestTo(useless)));
    }

    // How good a hit there is, 0 to 1.
    float QualityAt(const Vector3& place) const
    {
        const Vector3 inside = NearestTo(place);
        const float along = Length(inside - left_), length = Length(right_ - left_);
        const float ofLength =
            along < bestAlong_ ? along / bestAlong_ : (length - along) / (length - bestAlong_);
        const float cosine = Dot(Normalized(place - inside), bestSide_);
        const float ofSide = std::clamp((cosine - leastCosine_) / (1 - leastCosine_), 0.0f, 1.0f);
        return std::max(1 - std::hypot(1 - ofLength, 1 - ofSide), 0.0f);
    }

private:
    Vector3 NearestTo(const Vector3& place) const // on its axis
    {
        const Vector3 axis = right_ - left_;
        return left_ + std::clamp(Dot(place - left_, axis) / LengthSq(axis), 0.0f, 1.0f) * axis;
    }

    Vector3 left_, right_, bestSide_;
    float bestAlong_ = 0.0f, leastCosine_ = 0.0f;
};

// The driver is the ball: the bat knocks them back over the field, and every metre counts.
class Baseball : public StuntGame
{
public:
    void Load(const StuntPlace& place) override
    {
        static const MappedProperty kSettings[] = {Mapped("BaseballBatStrengthMul", &Baseball::strength_),
                                                   Mapped("BaseballBatExpConst", &Baseball::bend_),
                                                   kMappedEnd};
        const MappedTable table("Settings.Stunt", kSettings, this); // read once
        bat_ = Bat(place);
        home_ = place.Mark("dummy_baseball_field_home");
        infield_ = LevelDistance(place.Mark("dummy_baseball_field_left"), home_);
        leftLine_ = place.Plane("dummy_baseball_field_left", "dummy_baseball_field_home");
        rightLine_ = place.Plane("dummy_baseball_field_home", "dummy_baseball_field_right");
        fenceMiddle_ = place.Mark("dummy_homerun_center");
        const Vector3 fence = place.Mark("dummy_homerun_edge");
        fenceRadius_ = LevelDistance(fence, fenceMiddle_);
        fenceHeight_ = fence.y;
    }

    void Setup(StuntThrow&) override { throw_ = {}; }

    void OnContact(StuntThrow& now, const CollisionContact& contact) override
    {
        if (!contact.other && contact.surface == kBatSurface && !std::exchange(throw_.isHit, true))
            Hit(now, contact);
    }

    void Step(StuntThrow& now) override
    {
        if (!throw_.isHit)
            return;
        throw_.distance = std::max(DistanceOf(now.to), 0.0f);
        const bool isOver = LevelDistance(now.to, fenceMiddle_) > fenceRadius_ && now.to.y > fenceHeight_ &&
                            throw_.distance > 50;
        if (isOver && throw_.homeRun == 0)
        {
            throw_.homeRun = kHomeRunPoints;
            TellPoints(now.state, kHomeRunPoints, PHRASE_HOME_RUN);
            Post(EVENT_CROWD_HOME_RUN);
        }
        now.round.score = std::round(throw_.distance) + static_cast<float>(throw_.batPoints + throw_.homeRun);
    }

    void OnScored(StuntThrow& now) override
    {
        if (now.round.hasFailed)
            return;
        if (throw_.batPoints == 0)
            now.state.Tell({}, Translator::Lookup(PHRASE_STRIKE_OUT));
        Post(throw_.distance <= 40    ? EVENT_CROWD_POOR
             : throw_.distance >= 150 ? EVENT_CROWD_GREAT
                                      : EVENT_CROWD_GOOD);
    }

private:
    void Hit(StuntThrow& now, const CollisionContact& contact)
    {
        float quality = bat_.QualityAt(contact.position);
        if (bend_ != 0.0f)
            quality = (std::exp2(bend_ * quality) - 1) / (std::exp2(bend_) - 1);
        throw_.batPoints = static_cast<int>(std::lround(100 * quality));
        if (throw_.batPoints > 0)
            TellPoints(now.state, throw_.batPoints, PHRASE_HIT_SWING);
        const Vector3 back = contact.velocity - 2 * Dot(contact.velocity, contact.normal) * contact.normal;
        for (int i = 0; i < RAGDOLL_SEGMENTS; ++i)
            now.player.car->driver.Body(RagdollSegment(i)).linearVelocity = quality * strength_ * back;
        // Steering and the camera follow the new direction.
        now.player.flight.forward = -now.player.flight.forward;
        Send(EVENT_FLASH, 0, EventFloat(1.0f));
        Post(EVENT_SOUND_BASEBALL);
    }

    // Measured from the infield's edge; 0 outside the foul lines.
    float DistanceOf(const Vector3& place) const
    {
        const bool isInside = leftLine_.HeightOf(place) > 0 && rightLine_.HeightOf(place) > 0;
        return isInside ? LevelDistance(place, home_) - infield_ : 0.0f;
    }

    float strength_ = 2.0f;
    float bend_ = 0.0f; // how much worse a bad hit is than a good one
    Bat bat_;
    Vector3 home_, fenceMiddle_;
    float infield_ = 0.0f, fenceRadius_ = 0.0f, fenceHeight_ = 0.0f;
    TargetPlane leftLine_, rightLine_;
    struct Throw
    {
        bool isHit = false;
        int batPoints = 0, homeRun = 0;
        float distance = 0.0f;
    };
    Throw throw_;
};
} // namespace

constinit const StuntTraits kBaseball{
    .type = STUNT_BASEBALL,
    .name = "Baseball",
    .total = StuntTotal::BEST,
    .make = MakeStunt<Baseball>,
};
