/*
 * Finds where a ray meets the triangles of the collision mesh. CastRay builds a Ray, whose
 * constructor restates the grid planes of each axis as distances along the ray; Walk then goes
 * down the tree with a stretch of the ray that narrows from node to node, and Answer reports the
 * hit. In a leaf, triangles are sorted out by grid box and class before the exact test. The steps
 * share best_, which starts at the query's maximum distance and shrinks with each hit, so that
 * what lies beyond it is skipped.
 */
#include "physics/collision_mesh.h"
#include "physics/mesh_walk.h"

#include <algorithm>
#include <cstring>

namespace
{
// The part of a ray inside a node's box, as distances along the ray.
struct Stretch
{
    float start, end;
};

// A ray on its way through the mesh.
class Ray
{
public:
    Ray(const CollisionMesh& mesh, const RayQuery& query, const Vector3& origin, const Vector3& direction,
        uint32_t mask)
        : mesh_(mesh), query_(query), origin_(origin), direction_(direction), mask_(mask),
          best_(query.maxDistance)
    {
        const Vector3& grid = mesh.WorldToGrid();
        gridOrigin_ = _mm_set_ps(0.0f, origin.z * grid.z, origin.y * grid.y, origin.x * grid.x);
        gridDirection_ = _mm_set_ps(0.0f, direction.z * grid.z, direction.y * grid.y, direction.x * grid.x);
        for (int k = 0; k < 3; ++k)
        {
            // If the ray does not move along an axis, it stays on one side of all its planes.
            const float inverse = std::fabs(direction[k]) > 1e-9f ? 1.0f / direction[k] : 1e30f;
            // The distance to a plane is (plane * GridToWorld - origin) / direction, split into a
            // factor and an offset. With 0.25 world units per grid unit, origin 3 and direction
            // 0.5, step is 0.5 and start is -6, so plane 20, at 5, is at distance 4.
            const float step = mesh.GridToWorld()[k] * inverse, start = -origin[k] * inverse;
            const bool isUp = inverse > 0.0f;
            // Along a falling axis the second child comes first, and it ends at its own lower
            // plane, which is in the upper half of word1.
            axes_[k] = {step, start, std::fabs(step), isUp ? 0 : 16, !isUp};
        }
    }

    // Depth first, near side first.
    void Walk()
    {
        struct Place
        {
            uint32_t node;
            Stretch stretch;
        };
        const CollisionMesh::Node* const tree = mesh_.Tree();
        // Each level of the tree leaves at most one far child waiting, so the depth bounds the
        // stack.
        Place pending[CollisionMesh::kMaxDepth];
        int count = 0;
        pending[count++] = {0, RootStretch()};
        while (count > 0)
        {
            auto [index, stretch] = pending[--count];
            // Checked after each pop too, because best_ may have dropped below the start of a
            // waiting stretch since it was pushed.
            while (stretch.start <= std::min(stretch.end, best_) && tree[index].HasClass(mask_))
            {
                const CollisionMesh::Node node = tree[index];
                if (node.IsLeaf())
                {
                    if (!TestLeaf(node, stretch))
                        return;
                    break;
                }
                const Axis& axis = axes_[node.Axis()];
                const uint32_t planes = node.word1; // where the near child ends and the far child begins
                // The cast to 16 bits keeps a plane's sign. For a rising ray with step 0.5, start
                // 0 and planes 20 and 18, the near child ends at 10 + 0.5 and the far one begins
                // at 9 - 0.5, so the stretches may overlap.
                const float leave =
                    axis.ToDistance(static_cast<int16_t>(planes >> axis.nearShift)) + axis.pad;
                const float enter =
                    axis.ToDistance(static_cast<int16_t>(planes >> (16 - axis.nearShift))) - axis.pad;
                const uint32_t near = node.FirstChild() + axis.nearChild,
                               far = node.FirstChild() + !axis.nearChild;
                const Stretch farStretch{std::max(stretch.start, enter), stretch.end};
                // The slot is written in either case, but kept only if the stretch is not empty.
                // The far stretch needs the parent's end, so stretch.end is cut for the near child
                // only afterwards.
                pending[count] = {far, farStretch};
                count += farStretch.start <= farStretch.end;
                index = near;
                stretch.end = std::min(stretch.end, leave);
            }
        }
    }

    bool Answer(RayHit* hit) const
    {
        if (!hasHit_ || !hit)
            return hasHit_;
        hit->distance = best_;
        hit->surface = found_.surface;
        const Vector3 corner[3] = {mesh_.Corner(found_.vertex[0]), mesh_.Corner(found_.vertex[1]),
                                   mesh_.Corner(found_.vertex[2])};
        // Follows the order of the corners and is not turned towards the ray, so a two-sided query
        // may get a normal that points along it.
        if (query_.wantNormal)
            hit->normal = Normalized(Cross(corner[1] - corner[0], corner[2] - corner[0]));
        if (query_.wantCorners)
            std::copy_n(corner, 3, hit->corners);
        if (query_.wantUV && found_.flags & 1)
            SetUV(*hit);
        return true;
    }

private:
    // The grid planes of one axis, as distances along the ray.
    struct Axis
    {
        float step;     // from one plane to the next
        float start;    // of plane 0
        float pad;      // one plane of tolerance for rounding
        int nearShift;  // bit position of the near child's end in an inner node
        bool nearChild; // which child is nearer

        float ToDistance(int32_t plane) const { return static_cast<float>(plane) * step + start; }
    };

    Stretch RootStretch() const
    {
        // If the ray misses the root's box, the end comes before the start and Walk finishes at
        // once.
        Stretch stretch{0.0f, query_.maxDistance};
        for (int k = 0; k < 3; ++k)
        {
            const float a = axes_[k].ToDistance(mesh_.Root().min[k]),
                        b = axes_[k].ToDistance(mesh_.Root().max[k]);
            stretch.start = std::max(stretch.start, std::min(a, b) - axes_[k].pad);
            stretch.end = std::min(stretch.end, std::max(a, b) + axes_[k].pad);
        }
        return stretch;
    }

    // Covers a part of the ray, with a margin of one grid unit.
    GridFilter FilterFor(const Stretch& stretch) const
    {
        const __m128 start = _mm_add_ps(gridOrigin_, _mm_mul_ps(gridDirection_, _mm_set1_ps(stretch.start)));
        const __m128 end = _mm_add_ps(gridOrigin_, _mm_mul_ps(gridDirection_, _mm_set1_ps(stretch.end)));
        // The conversion rounds to the nearest integer, which can move a bound inwards: 7.6
        // becomes 8, and the margin takes it back to 7.
        const __m128i unit = _mm_set1_epi32(1);
        return {mesh_, _mm_sub_epi32(_mm_cvtps_epi32(_mm_min_ps(start, end)), unit),
                _mm_add_epi32(_mm_cvtps_epi32(_mm_max_ps(start, end)), unit)};
    }

    // False once the search is over.
    bool TestLeaf(const CollisionMesh::Node& leaf, const Stretch& stretch)
    {
        const GridFilter filter = FilterFor({stretch.start, std::min(stretch.end, best_)});
        CollisionMesh::PackedTriangle triangles[CollisionMesh::kMaxLeafTriangles];
        const int count = mesh_.DecodeLeaf(leaf, triangles, CollisionMesh::kMaxLeafTriangles);
        // Hits comes last since it changes the best hit, which a triangle of an unwanted class
        // must not do. Unless the query wants the nearest hit, the first one found ends the
        // search.
        for (int i = 0; i < count; ++i)
            if (filter.Passes(triangles[i]) && HasClass(triangles[i], query_.surfaces, mask_) &&
                Hits(triangles[i]) && !query_.nearest)
                return false;
        return true;
    }

    // Whether this triangle is the best hit yet.
    bool Hits(const CollisionMesh::PackedTriangle& triangle)
    {
        const Vector3 c0 = mesh_.Corner(triangle.vertex[0]);
        const Vector3 e1 = mesh_.Corner(triangle.vertex[1]) - c0, e2 = mesh_.Corner(triangle.vertex[2]) - c0;
        // This is the Möller-Trumbore test: u and v become the weights of the second and third
        // corners, and t the distance in units of the direction's length.
        const Vector3 p = Cross(direction_, e2);
        const float determinant = Dot(e1, p), size = std::fabs(determinant);
        // Near zero, the ray is parallel to the triangle or the triangle has hardly any area. A
        // one-sided query also drops negative values, where the ray meets the back.
        if ((query_.oneSided ? determinant : size) < 1e-6f)
            return false;
        // To avoid a division, comparisons are scaled by the determinant.
        const float sign = determinant < 0.0f ? -1.0f : 1.0f;
        const Vector3 s = origin_ - c0;
        const float u = Dot(s, p) * sign;
        if (u < 0.0f || u > size)
            return false;
        const Vector3 q = Cross(s, e1);
        const float v = Dot(direction_, q) * sign, t = Dot(e2, q) * sign;
        // The limits on t are strict, so a hit at the origin or at maxDistance does not count, and
        // of two equal hits the first stays. A NaN t fails as well.
        if (v < 0.0f || u + v > size || !(t > 0.0f && t < best_ * size))
            return false;
        best_ = t / size;
        u_ = u / size;
        v_ = v / size;
        found_ = triangle;
        hasHit_ = true;
        return true;
    }

    void SetUV(RayHit& hit) const
    {
        // With u = 0.25 and v = 0.5, the first corner gets the remaining 0.25.
        const float weight[3] = {1.0f - u_ - v_, u_, v_};
        hit.U = hit.V = 0.0f;
        for (int i = 0; i < 3; ++i)
        {
            uint16_t uv[2]; // stored after x, y and z; 65535 is 1
            std::memcpy(uv, mesh_.Vertex(found_.vertex[i] + 3), sizeof uv);
            hit.U += weight[i] * uv[0] * (1.0f / 65535.0f);
            hit.V += weight[i] * uv[1] * (1.0f / 65535.0f);
        }
    }

    const CollisionMesh& mesh_;
    const RayQuery& query_;
    Vector3 origin_, direction_;
    __m128 gridOrigin_, gridDirection_;
    Axis axes_[3];
    uint32_t mask_;
    float best_;
    float u_ = 0.0f, v_ = 0.0f;
    CollisionMesh::PackedTriangle found_;
    bool hasHit_ = false;
};
} // namespace

bool CollisionMesh::CastRay(const RayQuery& query, const Vector3& origin, const Vector3& direction,
                            RayHit* hit, uint32_t mask) const
{
    if (file_.empty())
        return false;
    Ray ray(*this, query, origin, direction, mask);
    ray.Walk();
    return ray.Answer(hit);
}
