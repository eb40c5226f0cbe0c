#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"
#include "render/material.h"
#include "render/render_device.h"

#include <deque>
#include <functional>
#include <string>
#include <vector>

class CameraNode;
class SceneNode;

// A kind of small glowing lamp: a table of Data.Effect.Flare.
struct FlareDef
{
    // In the order of their tables.
    static std::vector<FlareDef> LoadAll();

    char prefix[32] = "";    // of the names of its places
    Vector2 size{1, 1};      // m
    Bool32 oriented = false; // seen from behind its place, else from everywhere
    // Its light goes through four values, a step each 2^shift ms, and begins again after so many steps.
    int animSpeedShift = 0;
    int animPhaseLength = 0; // 0 means 3
    Vector4 animWave{1, 1, 1, 1};
    Vector4 mappingUV{0, 0, 1, 1};
    Vector2 alpha{1, 1}; // of an oriented one from the side and from the front; all others have the second
    float rotationSpeed = 0.0f; // turns a second
};

// The lamps of a stage. "beacon_crane#3" is a lamp of the kind "beacon_" that moves with the thing "crane",
// three steps behind the first.
class LightFlares
{
public:
    // `findOwner` gives the place of a thing by its name, or null.
    LightFlares(const std::deque<SceneNode>& dummies,
                const std::function<const Matrix4*(const std::string& name)>& findOwner);

    size_t Count() const { return flares_.size(); }
    void Draw(const CameraNode& camera, int timeMs);

private:
    struct Flare
    {
        const FlareDef* definition;
        const Matrix4* owner; // none for one that stands still
        Matrix4 local;        // to its owner, or in the world
        uint32_t number;      // of steps that it is behind
    };

    void AddQuad(const Flare& flare, const CameraNode& camera, uint32_t timeMs);

    const std::vector<FlareDef> definitions_;
    std::vector<Flare> flares_;
    Material material_;
    std::vector<SpriteVertex> vertices_; // kept for its memory
};
