#pragma once

#include "physics/rigid_body.h"
#include "world/dynamic_object.h"
#include "world/light_flares.h"
#include "world/track_emitter.h"
#include "world/wire.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

class PhysicsWorld;
class ScriptState;
class TrackGeometry;
class TrackScene;

// Everything on a stage that can be knocked over, with wires, fires and smoke.
class DynamicObjectSet
{
public:
    // Creates every object placed by the stage's geometry. The script has a table for each kind.
    DynamicObjectSet(TrackGeometry& geometry, const std::string& script);
    ~DynamicObjectSet();
    DynamicObjectSet(const DynamicObjectSet&) = delete;
    DynamicObjectSet& operator=(const DynamicObjectSet&) = delete;

    // For the race: AddToWorld adds all objects, and Reset puts them back in place, intact.
    void AddToWorld(PhysicsWorld& world, TrackScene& scene);
    void RemoveFromWorld();
    void Reset();
    void UpdateFrame(); // once per step, after the physics world

    std::span<const std::unique_ptr<DynamicObject>> Objects() const { return objects_; }
    std::span<const std::unique_ptr<Wire>> Wires() const { return wires_; }
    LightFlares& Lamps() { return *lightFlares_; }
    // In the next UpdateFrame.
    void DestroyLater(DynamicObject& object) { destroyed_.push_back(&object); }

private:
    void CreateObject(const DynamicObjectPlacement& placement, ScriptState& script,
                      const std::deque<SceneNode>& dummies);
    void ProcessDummies(const std::deque<SceneNode>& dummies);
    void MakeWire(const SceneNode& first, const SceneNode& second);
    const JointedObject* FindPole(const SceneNode& wireEnd) const;
    void Insert(DynamicObject& object);
    void Remove(DynamicObject& object);
    void Burn();

    // Declared first because emitters point to it.
    const std::vector<EmitterDef> emitterDefinitions_;

    std::vector<BodyGroup> groups_;
    std::vector<std::unique_ptr<DynamicObject>> objects_;
    std::vector<const JointedObject*> poles_;
    std::vector<DynamicObject*> rotating_;
    std::vector<DynamicObject*> burning_;
    std::vector<DynamicObject*> destroyed_;
    std::vector<std::unique_ptr<Wire>> wires_;
    std::vector<EmitterInstance> emitters_;
    std::optional<LightFlares> lightFlares_;
    PhysicsWorld* world_ = nullptr;
    TrackScene* scene_ = nullptr;
};

// Called for each object while a stage loads. No caller in the game.
inline std::function<void(const std::string& name, DynamicObject& object)> RaceObjectHook;

// Props that earn a bonus when hit, by type from 0 to 9.
struct BonusTypes
{
    static constexpr int kCount = 10;

    int configured[kCount] = {};
    int remaining[kCount] = {};
    float mayhem[kCount] = {}; // what a hit is worth
};
BonusTypes& GetBonusTypes();
void ResetBonusTypeTables(); // before a stage's objects are created
