#include "shapes/car_mesh.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{
// As the game packs crushed metal; seams between parts stay closed when all lie on it.
constexpr float kUnit = 1024.0f;

Vector3 OnGrid(const Vector3& place)
{
    return {std::round(place.x * kUnit) / kUnit, std::round(place.y * kUnit) / kUnit,
            std::round(place.z * kUnit) / kUnit};
}

ModelSource::Material MakeMaterial(CarMaterial material)
{
    // Bits and blend modes as the game's materials have them.
    constexpr uint32_t kTwoSided = 1, kNoDepthWrite = 2;
    const std::string name = NameOf(material);
    if (name.starts_with("window"))
        return {.name = name,
                .blendMode = 9,
                .flags = kTwoSided | kNoDepthWrite,
                .shader = 6,
                .textures = {"windows.tga"}};
    if (name.starts_with("light"))
        return {
            .name = name, .blendMode = 7, .flags = kNoDepthWrite, .shader = 10, .textures = {"lights.tga"}};
    if (material == CarMaterial::Paint)
        return {.name = name, .flags = kTwoSided, .shader = 5, .textures = {"skin1.tga"}};
    if (material == CarMaterial::Shadow)
        return {.name = name, .shader = 13};
    return {.name = name,
            .flags = kTwoSided,
            .shader = material == CarMaterial::Suspension ? 11u : 7u,
            .textures = {material == CarMaterial::Trim   ? "common.tga"
                         : material == CarMaterial::Tyre ? "tire_01.tga"
                                                         : "interior.tga"}};
}

struct PlainVertex
{
    Vector3 position, normal;
    Vector2 texture;
};
struct PaintVertex
{
    Vector3 position, normal;
    uint32_t colour; // its alpha tells where the paint is scratched
    Vector2 texture;
};

// Loose parts turn about their middle; what belongs to the car stays in its frame.
bool IsPart(const std::string& node)
{
    return node != "body" && node != "body_shadow" && node != "frame";
}

// Some things never dent.
bool IsSheetMetal(const std::string& node)
{
    static constexpr const char* kFirm[] = {"body_shadow", "frame",   "dash_lo",     "steering_wheel_lo",
                                            "tire_",       "engine_", "coolingfan_", "nitro",
                                            "driveshaft",  "susp_",   "wheelhub_",   "shock_"};
    return std::ranges::none_of(kFirm, [&](const char* beginning) { return node.starts_with(beginning); });
}
} // namespace

const char* NameOf(CarMaterial material)
{
    static constexpr std::array<const char*, static_cast<size_t>(CarMaterial::Count)> kNames{
        "body",     "window_front", "window_rear", "window_left", "window_right",
        "light_fl", "light_fr",     "light_rl",    "light_rr",    "light_reverse",
        "trim",     "interior",     "suspension",  "tire",        "shadow"};
    return kNames[static_cast<size_t>(material)];
}

uint16_t CarMesh::Find(Piece& piece, const Corner& corner)
{
    const std::array<float, 8> key{corner.place.x,  corner.place.y,  corner.place.z,   corner.normal.x,
                                   corner.normal.y, corner.normal.z, corner.texture.x, corner.texture.y};
    const auto [found, isNew] = piece.known.try_emplace(key, static_cast<uint16_t>(piece.corners.size()));
    if (isNew)
        piece.corners.push_back(corner);
    return found->second;
}

void CarMesh::AddTriangle(const std::string& node, CarMaterial material, const Corner& a, const Corner& b,
                          const Corner& c)
{
    const Corner corners[] = {{OnGrid(a.place), a.normal, a.texture},
                              {OnGrid(b.place), b.normal, b.texture},
                              {OnGrid(c.place), c.normal, c.texture}};
    const Vector3 face = Cross(corners[1].place - corners[0].place, corners[2].place - corners[0].place);
    if (LengthSq(face) < 1e-12f)
        return;
    Piece& piece = nodes_[node][material];
    const bool isClockwise = Dot(face, a.normal + b.normal + c.normal) >= 0;
    for (const int i : isClockwise ? std::array{0, 1, 2} : std::array{0, 2, 1})
        piece.triangles.push_back(Find(piece, corners[i]));
}

void CarMesh::AddQuad(const std::string& node, CarMaterial material, const Corner& a, const Corner& b,
                      const Corner& c, const Corner& d)
{
    AddTriangle(node, material, a, b, c);
    AddTriangle(node, material, a, c, d);
}

Vector3 CarMesh::MiddleOf(const Node& node)
{
    Vector3 low{1e9f, 1e9f, 1e9f}, high = -low;
    for (const auto& [material, piece] : node)
        for (const Corner& corner : piece.corners)
            for (int axis = 0; axis < 3; ++axis)
            {
                low[axis] = std::min(low[axis], corner.place[axis]);
                high[axis] = std::max(high[axis], corner.place[axis]);
            }
    return OnGrid((low + high) * 0.5f);
}

void CarMesh::AddVariant(const std::string& node, const std::string& usual)
{
    variants_[node] = MiddleOf(usual);
    nodes_[node] = nodes_.at(usual);
}

CarMesh::Files CarMesh::Finish() const
{
    Files files;
    files.model.dummies = dummies_;
    std::map<CarMaterial, uint32_t> materials;

    // Crushed metal gets its normals from its new shape; neighbours that were smooth stay so.
    using Seam = std::array<int, 6>;
    const auto seamOf = [](const Corner& corner)
    {
        const auto cell = [](float value, float scale)
        { return static_cast<int>(std::lround(value * scale)); };
        return Seam{cell(corner.place.x, kUnit), cell(corner.place.y, kUnit), cell(corner.place.z, kUnit),
                    cell(corner.normal.x, 8),    cell(corner.normal.y, 8),    cell(corner.normal.z, 8)};
    };
    std::map<Seam, Vector3> crushedNormals;
    for (const auto& [name, node] : nodes_)
        for (const auto& [material, piece] : node)
            for (size_t i = 0; IsSheetMetal(name) && !variants_.contains(name) && i < piece.triangles.size();
                 i += 3)
            {
                const Corner* corners[3];
                Vector3 places[3];
                for (int k = 0; k < 3; ++k)
                {
                    corners[k] = &piece.corners[piece.triangles[i + k]];
                    places[k] = shell_.Crushed(corners[k]->place, corners[k]->normal);
                }
                const Vector3 normal = Cross(places[1] - places[0], places[2] - places[0]);
                for (const Corner* corner : corners)
                    crushedNormals[seamOf(*corner)] += normal;
            }

    for (const auto& [name, node] : nodes_)
    {
        ModelSource::Node& target = files.model.nodes.emplace_back();
        target.name = name;
        const auto place = places_.find(name);
        const auto variant = variants_.find(name);
        const Vector3 middle = !IsPart(name) || place != places_.end() ? Vector3{}
                               : variant != variants_.end()            ? variant->second
                                                                       : MiddleOf(node);
        target.place.SetTranslation(middle);
        if (place != places_.end())
            target.place = place->second;
        target.levels.emplace_back();
        CrashSource::Mesh crash{name, {}};
        for (const auto& [material, piece] : node)
        {
            const auto [number, isNew] =
                materials.try_emplace(material, static_cast<uint32_t>(files.model.materials.size()));
            if (isNew)
                files.model.materials.push_back(MakeMaterial(material));
            target.levels[0].push_back(static_cast<uint32_t>(files.model.surfaces.size()));

            std::vector<PlainVertex> plain;
            std::vector<PaintVertex> painted;
            CrashSource::Surface metal;
            for (const Corner& corner : piece.corners)
            {
                const Vector3 rest = corner.place - middle;
                plain.push_back({rest, corner.normal, corner.texture});
                painted.push_back({rest, corner.normal, 0x00FFFFFF, corner.texture});
                if (!IsSheetMetal(name))
                    continue;
                const Vector3 normal = crushedNormals[seamOf(corner)];
                const float length = Length(normal);
                metal.points.push_back({rest, shell_.Crushed(corner.place, corner.normal) - middle,
                                        corner.normal,
                                        length > 1e-9f ? normal * (1 / length) : corner.normal});
            }
            files.model.surfaces.push_back(
                material == CarMaterial::Paint
                    ? ModelSource::Triangles(number->second, ModelVertex::PositionNormalColourTexture,
                                             painted, piece.triangles)
                    : ModelSource::Triangles(number->second, ModelVertex::PositionNormalTexture, plain,
                                             piece.triangles));
            metal.vertices = files.model.surfaces.back().vertices;
            crash.surfaces.push_back(std::move(metal));
        }
        if (IsSheetMetal(name))
            files.crash.meshes.push_back(std::move(crash));
    }
    return files;
}
