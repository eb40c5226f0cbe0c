#pragma once

#include "core/mapped_property.h"
#include "core/maths.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

class PropertyDb;

// One kind of particle from an emitter.
struct EmitterFx
{
    Bool32 enable;
    int32_t count = 0;
    float probability = 0.0f; // per step of 10 ms
    Vector2 size, grow, lifetime;
    Bool32 billboard; // does not rotate
    Vector2 angleSpeed1, angleSpeed2;
    Vector2 velocity;
    Vector2 spread; // degrees from the emitter's y axis
    float gravity = 0.0f;
    Vector3 accelerationMin, accelerationMax;
    float damping = 0.0f;
    Bool32 globalParticleColor;
    Vector4 colorMin, colorMax;
    float fadePeak = 0.0f;
    // The texture cells, in sixteenths of the texture. The numbers of columns and rows must be powers of two.
    int32_t mappingU0 = 0, mappingV0 = 0, mappingWidth = 0, mappingHeight = 0;
    int32_t mappingColumns = 0, mappingRows = 0;
    Bool32 textureAnimation;
    float minScreenSize = 0.0f;
};

// A table of Data.Effect.Emitter. It applies to all dummies whose names start with the prefix.
struct EmitterDef
{
    enum Shape
    {
        BOX,
        SHELL, // radii x to y
        RECTANGLE,
        RING, // radii x to y
    };

    char prefix[32] = {};
    float boundRadius = 0.0f; // no effect
    int32_t shape = BOX;
    Vector3 area;
    EmitterFx fx1, fx2;

    static std::vector<EmitterDef> LoadAll();
};

// A place on a track that emits smoke, dust or midges.
class EmitterInstance
{
public:
    EmitterInstance(const EmitterDef& definition, const Matrix4& world)
        : definition_(&definition), world_(world)
    {
    }

    // The first definition that matches the name, or null.
    static const EmitterDef* FindDefinition(std::span<const EmitterDef> definitions, const std::string& name);

    void Step() const;

private:
    void Spawn(const EmitterFx& fx) const;
    Vector3 DrawPoint() const;

    const EmitterDef* definition_;
    Matrix4 world_;
};
