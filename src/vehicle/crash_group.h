#pragma once

#include "core/byte_reader.h"
#include "physics/contact_records.h"
#include "render/mesh_node.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <vector>

class ScriptState;
class ScriptValueRef;

// Where one vertex is when the car is new and when the metal there is crushed. Lengths
// count in 1/1024 m, so that a car's shape takes half the room that it has in the file.
struct CrashVertex
{
    int16_t amount = 0;    // of its way to the crushed place, in 1/256
    uint16_t slowness = 0; // 64 / the way's length
    uint32_t way = 0;      // 11, 10 and 11 bits
    int16_t rest[3] = {};
    uint32_t restNormal = 0, crushedNormal = 0; // 11, 11 and 10 bits

    static constexpr int kVisible = 8; // from more than this on, one sees the damage

    Vector3 Rest() const { return Vector3{rest[0] / 1024.0f, rest[1] / 1024.0f, rest[2] / 1024.0f}; }
    Vector3 Way() const;
};

// How easily sheet metal gives way. Impulses are those of the panel file times the car's mass.
struct CrashStrength
{
    Vector2 impulse;      // the least that leaves a dent, and the one with the widest dent
    Vector2 radius;       // m, at these two
    float nominal = 0.0f; // that would move a vertex all its way

    static CrashStrength Read(const ScriptValueRef& panel, const std::string& name, float carMass);
    float RadiusOf(float contactImpulse) const;
};

// One surface of sheet metal. Its vertices live in memory, and are drawn from there.
class CrashMesh
{
public:
    CrashMesh(ByteReader& file, Surface& surface, const CrashStrength& strength);

    bool Deform(const ContactArray& contacts); // true when a vertex moved
    void Restore();

    bool isDamaged = false; // one can see it
    Surface& surface;
    std::vector<CrashVertex> vertices;

private:
    struct Reach;
    bool Push(size_t index, const ContactArray& contacts, std::span<const Reach> reaches);
    void Write(size_t index, const Vector3& position, const Vector3& normal, bool visible);

    const CrashStrength& strength_;
    std::vector<std::byte> drawn_;
};

// The sheet metal of one object: the body, or a part that can come off.
class CrashGroup
{
public:
    CrashGroup(ByteReader& file, size_t surfaces, const MeshNode& node, const CrashStrength& strength);

    // The contacts are in the frame of the mesh.
    bool Deform(const ContactArray& contacts);
    // The contacts are in the car's frame, which lies by `offset` beside the mesh's.
    bool DeformShifted(const ContactArray& contacts, const Vector3& offset);
    void Restore();

    // By the places of new metal.
    const CrashVertex* FindNearestVertex(const Vector3& point) const;

    // How far the crushed metal still reaches.
    struct Extent
    {
        float roof, front, rear;
    };
    Extent GetBounds() const;

    const MeshNode& node;
    const CrashStrength strength;
    std::vector<std::unique_ptr<CrashMesh>> meshes;
};

// All that can dent of one car, as its crash.dat has it.
class CrashGroups
{
public:
    // The panels' values come from the globals of the script, one for each node's name.
    void Load(const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
              const std::vector<const MeshNode*>& partNodes, float carMass);
    void Read(ByteView bytes, const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
              const std::vector<const MeshNode*>& partNodes, float carMass);

    CrashGroup* Body() const { return body_; } // null when nothing of the body dents
    CrashGroup* Find(const MeshNode& node);

private:
    std::deque<CrashGroup> groups_;
    CrashGroup* body_ = nullptr;
};
