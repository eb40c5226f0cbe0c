#include "race/stunts/sliding_figure.h"

#include "physics/physics_world.h"
#include "race/stunts/stunt_game.h"
#include "race/stunts/stunt_place.h"
#include "vehicle/car.h"
#include "vehicle/player.h"
#include "world/dynamic_object.h"

#include <algorithm>

void SlidingFigure::Load(const StuntPlace& place, const std::vector<std::string>& parts,
                         const std::string& left, const std::string& right)
{
    left_ = place.Mark(left);
    right_ = place.Mark(right);
    for (const std::string& name : parts)
        if (DynamicObject* part = place.Prop(name))
            parts_.push_back(part);
}

void SlidingFigure::SlideTo(const StuntThrow& now, float share) const
{
    const auto isTouched = [](const DynamicObject* part) { return !part->body.Has(BodyFlags::Untouched); };
    if (parts_.empty() || std::ranges::any_of(parts_, isTouched))
        return;
    const Vector3 place = left_ + share * (right_ - left_),
                  way = place - parts_.front()->placement.matrix.Translation();
    for (DynamicObject* part : parts_)
    {
        Matrix4 pose = part->placement.matrix;
        pose.SetTranslation(pose.Translation() + Vector3{way.x, 0, way.z});
        now.Put(*part, pose);
    }
}

void SlidingFigure::Collapse(const StuntThrow& now) const
{
    for (DynamicObject* part : parts_)
        now.player.car->world->EnableBody(part->body);
}
