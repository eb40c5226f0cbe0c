#include "vehicle/crash_group.h"

#include "core/byte_reader.h"
#include "core/fatal_error.h"
#include "core/file.h"
#include "core/path_name.h"
#include "script/script_state.h"
#include "vehicle/panel_values.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>

namespace
{
constexpr float kUnit = 1024.0f;
constexpr uint32_t kHasColour = 0x40; // flag of a vertex format
constexpr uint32_t kWhole = 0x00FFFFFF, kDented = 0xFFFFFFFF;
constexpr std::string_view kSuffix = "_crash";

struct FileVertex
{
    Vector3 rest, crushed, restNormal, crushedNormal;
};
static_assert(sizeof(FileVertex) == 48);

int32_t Rounded(float value)
{
    return static_cast<int32_t>(std::lrint(value));
}

uint32_t PackBits(int32_t value, int first, int bits)
{
    return (static_cast<uint32_t>(value) & ((1u << bits) - 1)) << first;
}

int32_t UnpackBits(uint32_t word, int first, int bits)
{
    return static_cast<int32_t>(word << (32 - first - bits)) >> (32 - bits);
}

uint32_t PackNormal(const Vector3& n)
{
    return PackBits(Rounded(n.x * 1023), 0, 11) | PackBits(Rounded(n.y * 1023), 11, 11) |
           PackBits(Rounded(n.z * 511), 22, 10);
}

Vector3 UnpackNormal(uint32_t word)
{
    return {UnpackBits(word, 0, 11) / 1023.0f, UnpackBits(word, 11, 11) / 1023.0f,
            UnpackBits(word, 22, 10) / 511.0f};
}

struct IntegerWay
{
    int32_t x, y, z;
};

IntegerWay UnpackWay(uint32_t word)
{
    return {UnpackBits(word, 0, 11), UnpackBits(word, 11, 10), UnpackBits(word, 21, 11)};
}

CrashVertex Pack(const FileVertex& source)
{
    const Vector3 way = source.crushed - source.rest;
    const float length = Length(way);
    const float slowness = length > 0.001f ? 64.0f / length : 64000.0f;
    CrashVertex vertex;
    vertex.slowness = static_cast<uint16_t>(std::min(Rounded(slowness), 65535));
    vertex.way = PackBits(Rounded(way.x * kUnit), 0, 11) | PackBits(Rounded(way.y * kUnit), 11, 10) |
                 PackBits(Rounded(way.z * kUnit), 21, 11);
    for (int axis = 0; axis < 3; ++axis)
        vertex.rest[axis] = static_cast<int16_t>(Rounded(source.rest[axis] * kUnit));
    vertex.restNormal = PackNormal(source.restNormal);
    vertex.crushedNormal = PackNormal(source.crushedNormal);
    return vertex;
}

// Accurate to a millionth after two Newton steps.
float InverseSquareRoot(float value)
{
    float guess = std::bit_cast<float>(0x5F3759DF - (std::bit_cast<int32_t>(value) >> 1));
    guess *= 1.5f - 0.5f * value * guess * guess;
    return guess * (1.5f - 0.5f * value * guess * guess);
}

// The contacts of a single call, static to avoid allocating.
ContactArray& ScratchContacts()
{
    static ContactArray contacts;
    contacts.clear();
    return contacts;
}

} // namespace

// How far a contact reaches: full strength up to a quarter of its radius, then fading.
struct CrashMesh::Reach
{
    float outer, inner, inverse; // squared

    explicit Reach(float radius) : outer(radius * radius), inner(outer / 16), inverse(1.0f / (outer - inner))
    {
    }
    float At(float distanceSq) const
    {
        if (distanceSq <= inner)
            return 1.0f;
        const float t = (outer - distanceSq) * inverse;
        return t * t * (3 - 2 * t);
    }
};

Vector3 CrashVertex::Way() const
{
    const IntegerWay units = UnpackWay(way);
    return Vector3{static_cast<float>(units.x), static_cast<float>(units.y), static_cast<float>(units.z)} *
           (1 / kUnit);
}

CrashStrength CrashStrength::Read(const ScriptValueRef& panel, const std::string& name, float carMass)
{
    const ScriptStackGuard guard(panel.Interpreter());
    const Vector2 momentum = ReadPanelPair(panel, name, "CrashMomentum");
    if (!(momentum.y > momentum.x))
        panel.Refuse("panel %s: the second value of CrashMomentum must be above the first", name.c_str());
    return {{momentum.x * carMass, momentum.y * carMass},
            ReadPanelPair(panel, name, "CrashVolume"),
            panel.GetFieldFloat("CrashNominal") * carMass};
}

float CrashStrength::RadiusOf(float contactImpulse) const
{
    const float share = std::clamp((contactImpulse - impulse.x) / (impulse.y - impulse.x), 0.0f, 1.0f);
    return radius.x + (radius.y - radius.x) * share;
}

CrashMesh::CrashMesh(ByteReader& file, Surface& drawnSurface, const MeshNode& node,
                     const CrashStrength& strength)
    : surface(drawnSurface), strength_(strength)
{
    const auto count = file.Read<uint32_t>("a surface's vertices");
    if (count != static_cast<uint32_t>(surface.vertexCount))
        file.Refuse("expected the %d vertices of the surface, not %u", surface.vertexCount, count);
    const auto bytes = file.Read<uint32_t>("the size of the vertices");
    if (bytes != count * static_cast<uint64_t>(surface.stride))
        file.Refuse("expected %u vertices of %d bytes, not %u bytes", count, surface.stride, bytes);
    const ByteView drawn = file.Take(bytes, "vertices");
    drawn_.assign(drawn.begin(), drawn.end());
    vertices.reserve(count);
    for (const FileVertex& vertex : file.ReadArray<FileVertex>(count, "crushed vertices"))
        vertices.push_back(Pack(vertex));
    for (const LodTable::Level& level : std::span(node.lods.levels, node.lods.count))
        for (Surface* other : level.mesh ? level.mesh->surfaces : std::vector<Surface*>{})
            if (other->vertexBuffer == surface.vertexBuffer && other->minimumIndex == surface.minimumIndex)
            {
                other->vertexData = drawn_.data();
                drawnBy_.push_back(other);
            }
}

// Whichever is drawn next updates the vertex buffer.
void CrashMesh::MarkChanged()
{
    for (Surface* level : drawnBy_)
        level->flags |= Surface::kVerticesChanged;
}

bool CrashMesh::Deform(const ContactArray& contacts)
{
    static std::vector<Reach> reaches; // avoids allocating
    reaches.clear();
    for (const CollisionContact& contact : contacts)
        reaches.emplace_back(strength_.RadiusOf(contact.impulse));

    bool hasMoved = false;
    int amounts = 0;
    for (size_t i = 0; i < vertices.size(); ++i)
        if (Push(i, contacts, reaches))
        {
            hasMoved = true;
            amounts |= vertices[i].amount;
        }
    if (hasMoved)
        MarkChanged();
    if (amounts > CrashVertex::kVisible)
        isDamaged = true;
    return hasMoved;
}

// The further the metal is pushed in, the less it gives.
bool CrashMesh::Push(size_t index, const ContactArray& contacts, std::span<const Reach> reaches)
{
    constexpr float kSoftness = 0.5f, kFromAnySide = 0.01f;
    CrashVertex& vertex = vertices[index];
    const Vector3 rest = vertex.Rest(), way = vertex.Way();
    const float slowness = vertex.slowness / 64.0f;
    float amount = vertex.amount / 256.0f;
    const Vector3 place = rest + way * amount;
    bool hasMoved = false;
    for (size_t k = 0; k < contacts.size(); ++k)
    {
        const CollisionContact& contact = contacts[k];
        const Reach& reach = reaches[k];
        const float distanceSq = LengthSq(place - contact.position);
        if (distanceSq >= reach.outer)
            continue;
        const float share = reach.At(distanceSq);
        if (!(share > 0.0f))
            continue;
        const float facing = std::max(Dot(way, contact.normal) * slowness, 0.0f) + kFromAnySide;
        const float push = std::min(share * facing * contact.impulse / strength_.nominal * slowness, 1.0f);
        const float stiffness = 1 - (amount + push) / 2;
        amount += push * (1 - kSoftness * (1 - stiffness * stiffness));
        hasMoved = true;
        if (amount >= 1.0f)
        {
            amount = 1.0f;
            break;
        }
    }
    if (!hasMoved)
        return false;
    vertex.amount = static_cast<int16_t>(Rounded(amount * 256));
    Vector3 normal =
        UnpackNormal(vertex.restNormal) * (1 - amount) + UnpackNormal(vertex.crushedNormal) * amount;
    normal *= InverseSquareRoot(LengthSq(normal));
    Write(index, rest + way * amount, normal, vertex.amount > CrashVertex::kVisible);
    return true;
}

void CrashMesh::Write(size_t index, const Vector3& position, const Vector3& normal, bool visible)
{
    std::byte* target = drawn_.data() + index * surface.stride;
    std::memcpy(target, &position, sizeof position);
    std::memcpy(target + sizeof position, &normal, sizeof normal);
    if (surface.format & kHasColour)
        std::memcpy(target + 2 * sizeof position, visible ? &kDented : &kWhole, sizeof kWhole);
}

void CrashMesh::Restore()
{
    isDamaged = false;
    MarkChanged();
    for (size_t i = 0; i < vertices.size(); ++i)
    {
        vertices[i].amount = 0;
        Write(i, vertices[i].Rest(), UnpackNormal(vertices[i].restNormal), false);
    }
}

CrashGroup::CrashGroup(ByteReader& file, size_t surfaces, const MeshNode& meshNode,
                       const CrashStrength& metal)
    : node(meshNode), strength(metal)
{
    const Mesh* mesh = node.lods.count > 0 ? node.lods.levels[0].mesh : nullptr;
    const size_t has = mesh ? mesh->surfaces.size() : 0;
    if (surfaces > has)
        file.Refuse("%zu surfaces for \"%s\", which has %zu", surfaces, node.name.c_str(), has);
    for (size_t i = 0; i < surfaces; ++i)
        meshes.push_back(std::make_unique<CrashMesh>(file, *mesh->surfaces[i], node, strength));
}

bool CrashGroup::Deform(const ContactArray& contacts)
{
    bool hasMoved = false;
    for (const auto& mesh : meshes)
        hasMoved |= mesh->Deform(contacts);
    return hasMoved;
}

bool CrashGroup::DeformShifted(const ContactArray& contacts, const Vector3& offset)
{
    ContactArray& strong = ScratchContacts();
    for (const CollisionContact& contact : contacts)
        if (contact.impulse > strength.impulse.x)
            strong.emplace_back(contact).position += offset;
    return !strong.empty() && Deform(strong);
}

void CrashGroup::Restore()
{
    for (const auto& mesh : meshes)
        mesh->Restore();
}

const CrashVertex* CrashGroup::FindNearestVertex(const Vector3& point) const
{
    const CrashVertex* nearest = nullptr;
    float best = 1e9f;
    for (const auto& mesh : meshes)
        for (const CrashVertex& vertex : mesh->vertices)
            if (const float distance = LengthSq(vertex.Rest() - point); distance < best)
            {
                best = distance;
                nearest = &vertex;
            }
    return nearest;
}

CrashGroup::Extent CrashGroup::GetBounds() const
{
    constexpr int kFar = std::numeric_limits<int>::max();
    int roof = -kFar, front = -kFar, rear = kFar;
    for (const auto& mesh : meshes)
        for (const CrashVertex& vertex : mesh->vertices)
        {
            const IntegerWay way = UnpackWay(vertex.way);
            const int z = vertex.rest[2] + (way.z * vertex.amount >> 8);
            roof = std::max(roof, vertex.rest[1] + (way.y * vertex.amount >> 8));
            front = std::max(front, z);
            rear = std::min(rear, z);
        }
    return {roof / kUnit, front / kUnit, rear / kUnit};
}

namespace
{
// An entry's name is the start of its part's name.
const MeshNode* FindOwner(const std::string& entry, const MeshNode& body,
                          const std::vector<const MeshNode*>& parts)
{
    if (EqualsIgnoringCase(entry, "body_crash"))
        return &body;
    if (entry.size() <= kSuffix.size())
        return nullptr;
    const std::string_view name = std::string_view(entry).substr(0, entry.size() - kSuffix.size());
    const auto found =
        std::ranges::find_if(parts,
                             [&](const MeshNode* part) {
                                 return part->name.size() >= name.size() &&
                                        EqualsIgnoringCase(part->name.substr(0, name.size()), name);
                             });
    return found == parts.end() ? nullptr : *found;
}

void SkipSurfaces(ByteReader& file, size_t surfaces)
{
    for (; surfaces > 0; --surfaces)
    {
        const auto count = file.Read<uint32_t>("a surface's vertices");
        file.Take(file.Read<uint32_t>("the size of the vertices"), "vertices");
        file.ReadArray<FileVertex>(count, "crushed vertices");
    }
}
} // namespace

void CrashGroups::Load(const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
                       const std::vector<const MeshNode*>& partNodes, float carMass)
{
    Read(KCORE::File::ReadAll(path), path, panels, bodyNode, partNodes, carMass);
}

void CrashGroups::Read(ByteView bytes, const std::string& path, ScriptState& panels, const MeshNode& bodyNode,
                       const std::vector<const MeshNode*>& partNodes, float carMass)
{
    ByteReader file(bytes, path);
    for (size_t left = file.ReadCount(5, "meshes"); left > 0; --left)
    {
        const std::string name = file.ReadText("a mesh's name");
        const auto surfaces = file.Read<int32_t>("surfaces of a mesh");
        if (surfaces <= 0)
            continue;
        const MeshNode* owner = FindOwner(name, bodyNode, partNodes);
        if (!owner || Find(*owner))
        {
            SkipSurfaces(file, surfaces);
            continue;
        }
        const ScriptStackGuard guard(panels);
        const ScriptValueRef panel = panels.GetGlobal(owner->name.c_str());
        if (!panel.IsTable())
            FatalError("cannot find panel: %s", owner->name.c_str());
        CrashGroup& group =
            groups_.emplace_back(file, surfaces, *owner, CrashStrength::Read(panel, owner->name, carMass));
        if (owner == &bodyNode)
            body_ = &group;
    }
}

CrashGroup* CrashGroups::Find(const MeshNode& node)
{
    const auto found = std::ranges::find(groups_, &node, [](const CrashGroup& group) { return &group.node; });
    return found == groups_.end() ? nullptr : &*found;
}
