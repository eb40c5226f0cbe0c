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

// What stands on a stage and can be knocked over, with its wires, fires and smoke.
class DynamicObjectSet
{
public:
    // All that the stage's geometry places. Dynamic_objects.ked has a table for each kind.
    DynamicObjectSet(TrackGeometry& geometry, const std::string& script);
    ~DynamicObjectSet();
    DynamicObjectSet(const DynamicObjectSet&) = delete;
    DynamicObjectSet& operator=(const DynamicObjectSet&) = delete;

    // For the race: all stand in the world from AddToWorld on, and whole at their places after Reset.
    void AddToWorld(PhysicsWorld& world, TrackScene& scene);
    void RemoveFromWorld();
    void Reset();
    void UpdateFrame(); // once a step, after the world's

    std::span<const std::unique_ptr<DynamicObject>> Objects() const { return objects_; }
    std::span<const std::unique_ptr<Wire>> Wires() const { return wires_; }
    LightFlares& Lamps() { return *lightFlares_; }
    void DestroyLater(DynamicObject& object) { destroyed_.push_back(&object); } // in the next UpdateFrame

private:
    void CreateObject(const DynamicObjectPlacement& placement, ScriptState& script,
                      const std::deque<SceneNode>& dummies);
    void ProcessDummies(const std::deque<SceneNode>& dummies);
    void MakeWire(const SceneNode& first, const SceneNode& second);
    const JointedObject* FindPole(const SceneNode& wireEnd) const;
    void Insert(DynamicObject& object);
    void TakeOut(DynamicObject& object);
    void Burn();

    // Before those who point to them.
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

// A stunt that counts certain props hears of each one while its stage is loaded.
inline std::function<void(const std::string& name, DynamicObject& object)> DynamicObjectHook;

// Props that earn a bonus when they are hit, by their type from 0 to 9.
struct BonusTypes
{
    static constexpr int kCount = 10;

    int configured[kCount] = {};
    int remaining[kCount] = {};
    float mayhem[kCount] = {}; // what a hit counts
};
BonusTypes& GetBonusTypes();
void ResetBonusTypeTables(); // before a stage's objects are made
