#include "support/small_world.h"

#include "render/image.h"
#include "support/drawing.h"
#include "writers/collision_mesh_writer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace
{
constexpr uint32_t kPositionNormalTexture = 0x112;
constexpr float kGroundHalf = 48, kSquare = 4; // m
constexpr Vector3 kEverywhere{1e4f, 1e4f, 1e4f};

struct LitVertex
{
    Vector3 position, normal;
    float u, v;
};

// The shoreline is where the height is 0.
Vector3 GroundAt(float x, float z)
{
    return OnCollisionGrid({x, 0.5f - std::max(0.0f, x - 6.0f) * 0.15f, z});
}

TextureRef Picture(KDX9Device& device, int side, uint32_t (*colourAt)(int x, int y))
{
    Image image(side, side, FORMAT_A8R8G8B8);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
        {
            const uint32_t colour = colourAt(x, y);
            std::memcpy(image.Row(y) + x * sizeof colour, &colour, sizeof colour);
        }
    return device.CreateTextureFromImage(nullptr, image, TEXTURE_32_BIT);
}
} // namespace

SmallWorld::SmallWorld(KDX9Device& device, bool hasBounds) : device_(device), hasBounds_(hasBounds)
{
    track.weather.sunPosition = {-4, 5, -3};
    track.weather.sunColor = {1, 0.9f, 0.7f, 1};
    track.weather.sunIntensity = 1.5f;
    track.weather.ambientColor = {0.3f, 0.32f, 0.4f, 1};
    track.weather.ambientIntensity = 0.8f;
    AddGround();
    AddFence();
    fixed_.StandIn(track.scene);
    AddCar();
    AddBox({-8, 1.5f, 12}, {1, 1, 1}, 0xFFD05030);
    AddBox({4.5f, 1.5f, 15}, {0.7f, 1, 0.7f}, 0xFF40A060);
    AddBox({-3, 3.5f, 22}, {1, 3, 1}, 0xFFFFFFF0);
    MakeWater();
}

SmallWorld::~SmallWorld()
{
    ParallelShadow::RemoveShadow(&shadow);
}

Material& SmallWorld::NewMaterial(int shader, TextureRef texture)
{
    Material& material = materials_.emplace_back();
    material.textures[0] = texture.get();
    textures_.push_back(std::move(texture));
    material.UseShader(shader);
    return material;
}

template <typename Vertex>
Surface& SmallWorld::NewSurface(Material& material, const std::vector<Vertex>& vertices, uint32_t format)
{
    Surface& surface = surfaces_.emplace_back();
    surface.material = &material;
    surface.flags = material.bucket | (material.blendMode != 0 ? Surface::kBlended : 0);
    surface.format = format;
    surface.stride = sizeof(Vertex);
    surface.vertexCount = static_cast<int>(vertices.size());
    surface.primitiveCount = surface.vertexCount / 3;
    surface.vertexBuffer = device_.CreateVertexBuffer(format, surface.stride, surface.vertexCount,
                                                      USAGE_WRITE_ONLY, POOL_MANAGED);
    std::memcpy(surface.vertexBuffer->LockRange(0, 0), vertices.data(), vertices.size() * sizeof(Vertex));
    surface.vertexBuffer->Unlock();
    return surface;
}

// Each square is an object of its own, so that there is a lot to cull.
void SmallWorld::AddGround()
{
    Material& grass = NewMaterial(
        0, Picture(device_, 32, [](int x, int y) { return (x / 8 + y / 8) % 2 ? 0xFF7F9A5A : 0xFF6F8A4E; }));
    CollisionMeshSource mesh;
    for (float x = -kGroundHalf; x < kGroundHalf; x += kSquare)
        for (float z = -kGroundHalf; z < kGroundHalf; z += kSquare)
        {
            const auto first = static_cast<uint32_t>(mesh.vertices.size());
            for (const auto& [dx, dz] : {std::pair{0, 0}, {0, 1}, {1, 0}, {1, 1}})
            {
                const Vector3 corner = GroundAt(x + dx * kSquare, z + dz * kSquare);
                mesh.vertices.push_back(
                    {corner, {corner.x / (2 * kGroundHalf) + 0.5f, corner.z / (2 * kGroundHalf) + 0.5f}});
            }
            std::vector<SpriteVertex> vertices;
            Vector3 minimum = mesh.vertices[first].position, maximum = minimum;
            for (const std::array<uint32_t, 3>& t : {std::array<uint32_t, 3>{0, 1, 2}, {2, 1, 3}})
            {
                mesh.triangles.push_back({{first + t[0], first + t[1], first + t[2]}});
                for (uint32_t i : t)
                {
                    const Vector3& p = mesh.vertices[first + i].position;
                    vertices.push_back({p.x, p.y, p.z, 0xFFFFFFFF, i / 2 * 1.0f, i % 2 * 1.0f});
                    minimum = {std::min(minimum.x, p.x), std::min(minimum.y, p.y), std::min(minimum.z, p.z)};
                    maximum = {std::max(maximum.x, p.x), std::max(maximum.y, p.y), std::max(maximum.z, p.z)};
                }
            }
            AddFixed(NewSurface(grass, vertices, kSpriteVertexFormat), minimum, maximum);
        }
    track.collisionMesh.Read(WriteCollisionMesh(mesh), "small world");
}

// Planks with gaps and soft edges.
void SmallWorld::AddFence()
{
    Material& boards =
        NewMaterial(0, Picture(device_, 32,
                               [](int x, int)
                               {
                                   const uint32_t alpha = x % 16 < 8 ? 255 : x % 16 == 8 ? 120 : 0;
                                   return alpha << 24 | 0xA07850;
                               }));
    boards.blendMode = 1;
    boards.flags = MATERIAL_TWO_SIDED | MATERIAL_CUTOUT;
    boards.UseShader(0);
    for (float z = 8; z < 20; z += 4)
    {
        const float x = -5, bottom = 0.5f, top = 2;
        const SpriteVertex a{x, top, z, 0xFFFFFFFF, 0, 0}, b{x, top, z + 4, 0xFFFFFFFF, 4, 0},
            c{x, bottom, z, 0xFFFFFFFF, 0, 1}, d{x, bottom, z + 4, 0xFFFFFFFF, 4, 1};
        AddFixed(NewSurface(boards, std::vector{a, b, c, c, b, d}, kSpriteVertexFormat), {x, bottom, z},
                 {x, top, z + 4});
    }
}

void SmallWorld::AddFixed(Surface& surface, const Vector3& minimum, const Vector3& maximum)
{
    TrackDecoration& part = decorations_.emplace_back();
    part.surface = &surface;
    part.centre = (minimum + maximum) * 0.5f;
    part.halfSize = (maximum - minimum) * 0.5f;
    fixed_.Add(part, part.centre, hasBounds_ ? part.halfSize : kEverywhere);
}

MeshNode& SmallWorld::AddBox(const Vector3& centre, const Vector3& half, uint32_t colour)
{
    std::vector<LitVertex> vertices;
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-1.0f, 1.0f})
        {
            Vector3 normal, u, v;
            normal[axis] = side;
            u[(axis + 1) % 3] = half[(axis + 1) % 3] * side;
            v[(axis + 2) % 3] = half[(axis + 2) % 3];
            const Vector3 middle{normal.x * half.x, normal.y * half.y, normal.z * half.z};
            const LitVertex a{middle - u - v, normal, 0, 1}, b{middle + u - v, normal, 1, 1},
                c{middle - u + v, normal, 0, 0}, d{middle + u + v, normal, 1, 0};
            vertices.insert(vertices.end(), {a, b, c, c, b, d});
        }
    Material& paint = NewMaterial(3, PlainTexture(device_, colour));
    const Bounds bounds{-half, half, {}, Length(half)};
    meshes_.push_back({bounds, {&NewSurface(paint, vertices, kPositionNormalTexture)}});
    MeshNode& box = boxes_.emplace_back();
    box.lods = {{{&meshes_.back(), 0}}, 1};
    box.bounds = bounds;
    box.local.SetTranslation(centre);
    lights_.emplace_back().position = centre;
    box.groundLight = &lights_.back();
    box.UpdateWorldMatrices();
    track.scene.Insert(box);
    if (!hasBounds_)
        box.spatialEntry->radius = box.spatialEntry->cullRadius = kEverywhere.x;
    return box;
}

void SmallWorld::AddCar()
{
    car.local.SetTranslation(kCar);
    MeshNode& body = AddBox({}, {0.9f, 0.35f, 2}, 0xFF3060C0);
    body.AttachTo(car);
    MeshNode& cabin = AddBox({0, 0.6f, -0.4f}, {0.7f, 0.3f, 0.9f}, 0xFF90B0D0);
    cabin.AttachTo(body);
    shadow.caster = &body;
    shadow.extraNodes[0] = &cabin;
    car.UpdateWorldMatrices();
    track.scene.FlushPendingUpdates();

    const Vector3 light = Normalized(-track.weather.sunPosition);
    const Vector3 right = Normalized(Cross({0, 1, 0}, light));
    shadow.lightFrame.SetRow(0, right);
    shadow.lightFrame.SetRow(1, Cross(light, right));
    shadow.lightFrame.SetRow(2, light);
    shadow.Setup(ParallelShadow::PROJECTED, 256);
}

void SmallWorld::MakeWater()
{
    textures_.push_back(
        Picture(device_, 64,
                [](int x, int y)
                {
                    const auto wave = [](int i) { return std::lrint(128 + 50 * std::sin(i * 0.0982f * 2)); };
                    return static_cast<uint32_t>(0xFF0000FF | wave(x + y) << 16 | wave(x - 2 * y) << 8);
                }));
    track.waterMaterial.textures[0] = track.waterMaterial.textures[1] = textures_.back().get();
    textures_.push_back(device_.CreateCubeTexture(nullptr, 16, 1, FORMAT_A8R8G8B8));
    for (int face = 0; face < 6; ++face)
    {
        std::array<uint32_t, 16 * 16> sky;
        for (size_t i = 0; i < sky.size(); ++i)
            sky[i] = 0xC0204868 + static_cast<uint32_t>(i / 16) * 0x00040402; // paler towards the horizon
        textures_.back()->LoadLevelFromMemory(face, 0, nullptr, sky.data(), FORMAT_A8R8G8B8, 64,
                                              {0, 0, 16, 16});
    }
    track.waterMaterial.textures[2] = textures_.back().get();
    track.waterMaterial.blendMode = 1;
    track.waterMaterial.flags = MATERIAL_NO_DEPTH_WRITE;
    track.waterMaterial.UseShader(25);
}
