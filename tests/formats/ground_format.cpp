#include "formats/format.h"

#include "physics/collision_mesh.h"
#include "writers/collision_mesh_writer.h"

namespace
{
const FormatRegistration ground({
    "collision mesh",
    []
    {
        // Steps, so that there are leaves of several kinds.
        CollisionMeshSource source;
        for (uint32_t i = 0; i < 40; ++i)
        {
            const auto x = static_cast<float>(i);
            source.vertices.insert(source.vertices.end(),
                                   {{{x, x, 0}, {}}, {{x, x, 1}, {}}, {{x + 1, x, 0}, {}}});
            source.triangles.push_back({{3 * i, 3 * i + 1, 3 * i + 2}, static_cast<uint8_t>(i / 10)});
        }
        return WriteCollisionMesh(source);
    },
    [](ByteView bytes)
    {
        CollisionMesh mesh;
        mesh.Read({bytes.begin(), bytes.end()}, "damaged.gen");
        const std::array<PhysicsSurface, 64> surfaces{};
        std::array<MeshTriangle, 64> found;
        mesh.CollectTrianglesInBox({{}, {1e4f, 1e4f, 1e4f}}, surfaces.data(), found, 7);
        RayHit hit;
        mesh.CastRay({.surfaces = surfaces.data()}, {0.2f, 100, 0.2f}, {0, -200, 0}, &hit, 7);
    },
});
} // namespace
