#include "world/track_surface.h"

#include "core/fatal_error.h"
#include "core/path_name.h"
#include "core/property_db.h"
#include "script/script_state.h"

#include <algorithm>
#include <vector>

namespace
{
std::vector<std::string> ChildNames(const std::string& path)
{
    std::vector<std::string> names;
    if (PropertyDb* table = PropertyDb::GetRoot()->FindTable(path))
        for (int i = 0; i < table->GetNumChildren(); ++i)
            names.push_back(table->GetChildByIndex(i)->GetName());
    return names;
}

std::array<int, 2> Pair(const ScriptValueRef& surface, const char* name)
{
    const Vector2 pair = surface.GetFieldVector2(name);
    return {static_cast<int>(pair.x), static_cast<int>(pair.y)};
}

TrackSurface ReadSurface(const ScriptValueRef& entry, const std::vector<std::string>& tires)
{
    const auto isSet = [&](const char* name) { return entry.GetField(name).ToBool(); };
    TrackSurface surface;
    const std::string dynamics = entry.GetFieldString("Dynamics");
    const auto tire = std::ranges::find_if(tires, [&](const std::string& name)
                                           { return EqualsIgnoringCase(name, dynamics); });
    surface.tireDynamics = tire == tires.end() ? 0 : static_cast<int>(tire - tires.begin());
    surface.reset = entry.GetFieldInt("Reset");
    surface.collisionSound = entry.GetFieldInt("CollisionSound");
    surface.surfaceSound = entry.GetFieldInt("SurfaceSound");
    surface.friction = entry.GetFieldFloat("Friction");
    surface.bodyFriction = entry.GetFieldFloat("BodyFriction");
    surface.stiffness = entry.GetFieldFloat("Stiffness");
    surface.roughness = entry.GetFieldFloat("Roughness");
    surface.damage = entry.GetFieldFloat("Damage");
    surface.roadEffect1 = Pair(entry, "RoadEffect1");
    surface.roadEffect2 = Pair(entry, "RoadEffect2");
    surface.bodyEffect1 = Pair(entry, "BodyEffect1");
    surface.skidMarks = entry.GetFieldInt("SkidMarks");
    if (surface.skidMarks < 0 || surface.skidMarks > static_cast<int>(kSkidMarkTypes.size()))
        entry.Refuse("expected SkidMarks from 0 to %zu, not %d", kSkidMarkTypes.size(), surface.skidMarks);
    surface.sparks = isSet("Sparks");
    surface.bodyCollision = isSet("BodyCollision");
    surface.cameraCollision = isSet("CameraCollision");
    surface.rayCollision = entry.GetFieldInt("RayCollision") != 0;
    return surface;
}

PhysicsSurface ForPhysics(const TrackSurface& surface)
{
    return {.friction = surface.friction,
            .bodyFriction = surface.bodyFriction,
            .stiffness = surface.stiffness,
            .collisionMask = (surface.bodyCollision ? CollideBodies : 0u) |
                             (surface.cameraCollision ? CollideCameras : 0u) |
                             (surface.rayCollision ? CollideRays : 0u),
            .collisionSound = surface.collisionSound};
}
} // namespace

void LoadSurfaces(const std::string& script, const std::string& tireDynamicsTable,
                  std::span<PhysicsSurface, kSurfaceCount> physics,
                  std::span<TrackSurface, kSurfaceCount> surfaces)
{
    ScriptState state("settings");
    state.RunFile(script);
    const ScriptValueRef list = state.GetGlobal("Surfaces");
    const int count = list.Length();
    if (count > kSurfaceCount)
        FatalError("%s: expected at most %d surfaces, not %d", script.c_str(), kSurfaceCount, count);
    const std::vector<std::string> tires = ChildNames(tireDynamicsTable);
    for (int i = 0; i < count; ++i)
    {
        const ScriptStackGuard guard(state);
        surfaces[i] = ReadSurface(ScriptValueRef::FromIndex(list, i + 1), tires);
        physics[i] = ForPhysics(surfaces[i]);
    }
}
