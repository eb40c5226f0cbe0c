#pragma once

#include "shapes/car_shape.h"
#include "writers/crash_writer.h"
#include "writers/model_writer.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

// What the pieces of a car are made of. The game's materials have these names.
enum class CarMaterial
{
    Paint,
    WindowFront,
    WindowRear,
    WindowLeft,
    WindowRight,
    LampFrontLeft,
    LampFrontRight,
    LampRearLeft,
    LampRearRight,
    LampReverse,
    Trim,
    Interior,
    Suspension, // follows a wheel
    Tyre,
    Shadow,
    Count,
};

// Collects the triangles of a car, and makes its model and its crash data of them.
class CarMesh
{
public:
    struct Corner
    {
        Vector3 place, normal;
        Vector2 texture;
    };

    explicit CarMesh(const CarShell& shell) : shell_(shell) {}

    // The corners' normals say which side is outside.
    void AddTriangle(const std::string& node, CarMaterial material, const Corner& a, const Corner& b,
                     const Corner& c);
    void AddQuad(const std::string& node, CarMaterial material, const Corner& a, const Corner& b,
                 const Corner& c, const Corner& d);

    // For a node that is turned: its triangles are given in its own frame.
    void SetPlace(const std::string& node, const Matrix4& place) { places_[node] = place; }
    // Another shape of a part, about the same middle. It begins as a copy.
    void AddVariant(const std::string& node, const std::string& usual);
    bool Has(const std::string& node) const { return nodes_.contains(node); }
    Vector3 MiddleOf(const std::string& node) const { return MiddleOf(nodes_.at(node)); }
    void AddDummy(const std::string& name, const Matrix4& place) { dummies_.push_back({name, place}); }

    // What stays in the car's frame, and what never dents.
    struct Files
    {
        ModelSource model;
        CrashSource crash;
    };
    Files Finish() const;

private:
    struct Piece
    {
        std::vector<Corner> corners;
        std::vector<uint16_t> triangles;
        std::map<std::array<float, 8>, uint16_t> known;
    };
    using Node = std::map<CarMaterial, Piece>;

    // Crushed metal gets its normals from its new shape; corners that met smoothly still do.
    using Seam = std::array<int, 6>; // such a corner's place and normal
    using SeamNormals = std::map<Seam, Vector3>;
    static Seam SeamOf(const Corner& corner);
    SeamNormals CrushedNormals() const;

    static uint16_t Find(Piece& piece, const Corner& corner);
    static Vector3 MiddleOf(const Node& node);
    Vector3 OriginOf(const std::string& node) const; // of its own frame
    static ModelSource::Surface SurfaceOf(const Piece& piece, bool isPainted, uint32_t material,
                                          const Vector3& origin);
    std::vector<CrashSource::Point> DentsOf(const Piece& piece, const Vector3& origin,
                                            const SeamNormals& crushedNormals) const;

    const CarShell& shell_;
    std::map<std::string, Node> nodes_;
    std::map<std::string, Matrix4> places_;
    std::map<std::string, Vector3> variants_; // their middles
    std::vector<ModelSource::Dummy> dummies_;
};

// As the game's files name it.
const char* NameOf(CarMaterial material);

// What drives the car and what it rests on: one sees little of it, and it never dents.
bool IsMachinery(std::string_view node);

// A field of the pictures `common` and `interior`, which have 4 x 4 colours.
constexpr Vector2 ColourField(int number)
{
    return {0.125f + 0.25f * static_cast<float>(number % 4), 0.125f + 0.25f * static_cast<float>(number / 4)};
}
