#include "stunt_player.h"

#include "shapes/stage.h"

#include <cmath>

namespace
{
Vector3 PlaceOfMark(const std::string& name)
{
    for (const Stage& stage : Stages())
        for (const Stage::Mark& mark : stage.targets)
            if (mark.name == name)
                return mark.place.place;
    ADD_FAILURE() << "no stage has " << name;
    return {};
}
} // namespace

float StuntPlayer::Throw()
{
    const float off = skill_.eye;
    eye_ = {random_.Gaussian(0, off), random_.Gaussian(0, off)};
    early_ = random_.Gaussian(0, skill_.timing);
    run_.Launch(Hands());
    seen_.fill(Look());
    for (int pass = 0; !run_.State().hasThrown; ++pass)
    {
        Fly(pass);
        run_.Run(1);
    }
    StuntRun::LetGo();
    return run_.Score();
}

StuntRun::Hands StuntPlayer::Hands()
{
    constexpr float kEdge = 118, kRise = 12; // m, to the edge, and while the needle rises
    const float toEdge = std::max(kEdge, plan_.runUp + kRise);
    if (!skill_.hasPractised)
    {
        constexpr float kLast = 20;
        const float power = random_.UnitFloat();
        return {.power = power, .runUp = toEdge - kLast * random_.UnitFloat() - kRise * power};
    }
    const float power = std::clamp(plan_.power + random_.Gaussian(0, skill_.needle), 0.01f, 0.99f);
    const float runUp = plan_.runUp + random_.Gaussian(0, skill_.place);
    return {.power = power, .runUp = std::min(runUp, toEdge - 1 - kRise * power)};
}

StuntPlayer::Glimpse StuntPlayer::Look()
{
    Ragdoll& driver = run_.Thrower().car->driver;
    const RigidBody &hips = driver.Body(SEGMENT_LOWER_TORSO), &chest = driver.Body(SEGMENT_UPPER_TORSO);
    return {hips.Position(), 0.5f * (hips.linearVelocity + chest.linearVelocity)};
}

void StuntPlayer::Fly(int pass)
{
    const Glimpse seen = std::exchange(seen_[static_cast<size_t>(pass % kLate)], Look());
    if (!skill_.hasPractised)
        return;
    if (plan_.aim == StuntPlan::WATER)
        return PressForSkip();
    const int nudge = pass * 10 - static_cast<int>(early_) - plan_.nudge;
    HoldKey(CONTROL_NITRO, plan_.nudge >= 0 && nudge >= 0 && nudge < 50);

    constexpr int kGlance = 5, kAttention = 50; // passes
    if (plan_.aim != StuntPlan::NOTHING && pass % kGlance == 0)
        Steer(seen, pass % kAttention);
}

void StuntPlayer::Steer(const Glimpse& seen, int pass)
{
    constexpr float kGoodEnough = 0.4f; // m
    const bool looks = static_cast<float>(pass) < 50.0f * skill_.steers;
    const Vector2 miss = looks ? MissBy(seen, Target()) : Vector2{};
    HoldKey(CONTROL_STEER_RIGHT, miss.x < -kGoodEnough);
    HoldKey(CONTROL_STEER_LEFT, miss.x > kGoodEnough);
    HoldKey(CONTROL_FLY_UP, miss.y < -kGoodEnough);
    HoldKey(CONTROL_FLY_DOWN, miss.y > kGoodEnough);
}

// Presses the key just before the driver next touches the water.
void StuntPlayer::PressForSkip()
{
    constexpr float kStep = 10.0f; // ms from the key press to its effect
    Ragdoll& driver = run_.Thrower().car->driver;
    const RigidBody &upper = driver.Body(SEGMENT_UPPER_TORSO), &lower = driver.Body(SEGMENT_LOWER_TORSO);
    const float height = std::min(upper.Position().y, lower.Position().y), fall = -lower.linearVelocity.y;
    const bool presses = height > 0.0f && height < fall * 0.001f * (skill_.timing + early_ + kStep);
    if (!presses && fall < 0.0f) // ready for the next touch
        early_ = random_.Gaussian(0, skill_.timing);
    HoldKey(CONTROL_NITRO, presses);
}

Vector3 StuntPlayer::Target() const
{
    const std::vector<std::string>& targets =
        skill_.isBold && !plan_.boldTargets.empty() ? plan_.boldTargets : plan_.targets;
    const size_t round = static_cast<size_t>(run_.State().round - 1);
    return PlaceOfMark(targets[round % targets.size()]) + plan_.beside;
}

// How far right of the target and beyond it the driver will land, judging by the flight so far.
Vector2 StuntPlayer::MissBy(const Glimpse& seen, const Vector3& target) const
{
    const auto& [place, velocity] = seen;
    float time = 0;
    switch (plan_.aim)
    {
    case StuntPlan::PEAK:
        time = std::max(velocity.y, 0.0f) / kGravity;
        break;
    case StuntPlan::PLANE:
    {
        time = velocity.z > 1.0f ? std::max(target.z - place.z, 0.0f) / velocity.z : 0.0f;
        const float height = place.y + velocity.y * time - kGravity / 2 * time * time;
        const float fall = kGravity * time - velocity.y; // arriving sooner means falling less
        const float left = std::max(target.z - place.z, 0.0f);
        return {place.x + velocity.x * time - target.x + left * eye_.x,
                (height - target.y + left * eye_.y) * (fall > 0 ? 1.0f : -1.0f)};
    }
    default:
    {
        const float above = std::max(place.y - target.y, 0.0f);
        time = (velocity.y + std::sqrt(velocity.y * velocity.y + 2 * kGravity * above)) / kGravity;
        time = above > 1.0f ? time : 0.0f;
        if (plan_.braking > 0)
            time += std::hypot(velocity.x, velocity.z) / (2 * plan_.braking);
    }
    }
    const Vector3 way = time * velocity, miss = place + way - target;
    const float left = std::hypot(way.x, way.z);
    return {miss.x + left * eye_.x, miss.z + left * eye_.y};
}
