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

// A vertex's position in intact and in crushed metal. Lengths are in 1/1024 m, so that a car takes half the
// memory that its file does.
struct CrashVertex
{
    int16_t amount = 0;    // how far towards the crushed position, in 1/256
    uint16_t slowness = 0; // 64 / the distance
    uint32_t way = 0;      // packed in 11, 10 and 11 bits
    int16_t rest[3] = {};
    uint32_t restNormal = 0, crushedNormal = 0; // packed in 11, 11 and 10 bits

    static constexpr int kVisible = 8; // damage shows above this

    Vector3 Rest() const { return Vector3{rest[0] / 1024.0f, rest[1] / 1024.0f, rest[2] / 1024.0f}; }
    Vector3 Way() const;
};

// How easily sheet metal dents. Impulses are the panel file's times the car's mass.
struct CrashStrength
{
    Vector2 impulse;      // N s, from the smallest dent to the widest
    Vector2 radius;       // m, for these two
    float nominal = 0.0f; // impulse that would crush a vertex completely

    static CrashStrength Read(const ScriptValueRef& panel, const std::string& name, float carMass);
    float RadiusOf(float contactImpulse) const;
};

// A sheet metal surface. Its vertices stay in memory and are drawn from there.
class CrashMesh
{
public:
    // `node` may have coarser surfaces with the same vertices.
    CrashMesh(ByteReader& file, Surface& surface, const MeshNode& node, const CrashStrength& strength);

    bool Deform(const ContactArray& contacts); // true if a vertex moved
    void Restore();

    bool isDamaged = false; // visibly
    Surface& surface;
    std::vector<CrashVertex> vertices;

private:
    struct Reach;
    bool Push(size_t index, const ContactArray& contacts, std::span<const Reach> reaches);
    void Write(size_t index, const Vector3& position, const Vector3& normal, bool visible);
    void MarkChanged();

    const CrashStrength& strength_;
    std::vector<std::byte> drawn_;
    std::vector<Surface*> drawnBy_;
};

// The sheet metal of the body or of a removable part.
class CrashGroup
{
public:
    CrashGroup(ByteReader& file, size_t surfaces, const MeshNode& node, const CrashStrength& strength);

    // Contacts are in the mesh's frame.
    bool Deform(const ContactArray& contacts);
    // Contacts are in the car's frame, from which the mesh's is shifted by `offset`.
    bool DeformShifted(const ContactArray& contacts, const Vector3& offset);
    void Restore();

    // Searches the intact positions.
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

// Everything on a car that can dent, from its crash.dat.
class CrashGroups
{
public:
    // Each panel's values come from the script global named after its node.
    void Load(const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
              const std::vector<const MeshNode*>& partNodes, float carMass);
    void Read(ByteView bytes, const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
              const std::vector<const MeshNode*>& partNodes, float carMass);

    CrashGroup* Body() const { return body_; } // null if the body cannot dent
    CrashGroup* Find(const MeshNode& node);

private:
    std::deque<CrashGroup> groups_;
    CrashGroup* body_ = nullptr;
};
