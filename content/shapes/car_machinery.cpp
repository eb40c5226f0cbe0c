#include "shapes/car_pieces.h"
#include "shapes/car_solids.h"

#include <algorithm>
#include <numbers>
#include <string_view>

namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

SolidLook Look(const std::string& node, InteriorColour colour, CarMaterial material = CarMaterial::Interior)
{
    return {node, material, ColourField(colour)};
}

class Mechanic
{
public:
    Mechanic(const CarDesign& design, CarMesh& mesh) : design_(design), shape_(design.shape), mesh_(mesh) {}

    void AddAll()
    {
        AddEngine();
        AddNitro();
        AddRearAxle();
        for (const CarWheel& wheel : kCarWheels)
            AddWheelCarrier(wheel);
    }

private:
    // At the front, or behind the seats if the nose is short.
    void AddEngine()
    {
        const float from = shape_.cowl + 0.12f, to = shape_.front.z - 0.65f;
        if (to > from + 0.2f)
            AddEngine(from, to);
        else
            AddEngine(FloorEnd() + 0.2f, std::min(FloorEnd() + 0.7f, design_.driver.z - 0.5f));
    }

    void AddEngine(float from, float to)
    {
        const float middle = (from + to) / 2, length = (to - from) / 2;
        const float top = shape_.shoulder.At(middle) - 0.05f, bottom = shape_.sill + 0.08f;
        const float half = WheelsInside(middle > 0) * 0.9f;
        for (const char* const node : {"engine_1", "engine_2", "engine_3"})
        {
            AddBox(mesh_, Look(node, IRON), {0, (top + bottom) / 2 - 0.05f, middle},
                   {half * 0.6f, (top - bottom) / 2 - 0.05f, length});
            AddBox(mesh_, Look(node, METAL), {0, top - 0.08f, middle}, {half * 0.25f, 0.04f, length * 0.85f});
            AddTube(mesh_, Look(node, RED), {half * 0.55f, top - 0.06f, middle - 0.1f},
                    {half * 0.55f, top, middle - 0.1f}, 0.11f, 12);
            for (const float z : {-0.6f, -0.2f, 0.2f, 0.6f}) // towards the exhaust
                AddTube(mesh_, Look(node, METAL), {-half * 0.55f, top - 0.14f, middle + z * length},
                        {-half * 0.85f, top - 0.26f, middle + z * length}, 0.025f, 6);
        }
        // Keep it clear of the roof, and of anything else that is mounted there.
        const bool isFree = std::ranges::none_of(design_.extras, [](const CarExtra& extra)
                                                 { return std::string_view(extra.node) == "hood"; });
        if (const float lid = shape_.top.At(middle); isFree && lid < top + 0.3f)
            AddIntakes(lid, middle, half);
        if (middle > 0)
            AddFan((top + bottom) / 2, to + 0.05f, std::min(half * 0.6f, (top - bottom) / 2));
    }

    // Tuned engines need more air than fits under the bonnet: first two intake trumpets, then a supercharger.
    void AddIntakes(float lid, float z, float half)
    {
        const float below = lid - 0.15f;
        for (const float side : {-0.09f, 0.09f})
            AddTube(mesh_, Look("engine_2", METAL), {side, below, z}, {side, lid + 0.07f, z}, 0.06f, 12);
        const float wide = std::min(half * 0.45f, 0.2f);
        AddBox(mesh_, Look("engine_3", METAL), {0, lid - 0.02f, z}, {wide, 0.1f, 0.2f});
        AddBox(mesh_, Look("engine_3", RED), {0, lid + 0.13f, z + 0.02f}, {wide * 1.15f, 0.05f, 0.17f});
        AddBox(mesh_, Look("engine_3", INK), {0, lid + 0.13f, z + 0.18f}, {wide, 0.035f, 0.015f});
        if (z < shape_.cowl)
            return;
        mesh_.AddVariant("hood_2", "hood"); // with a frame around the supercharger
        AddBox(mesh_, {"hood_2"}, {0, lid, z}, {wide + 0.05f, 0.03f, 0.25f});
    }

    // Behind the radiator. It rotates about its own z axis.
    void AddFan(float y, float z, float radius)
    {
        constexpr int kBlades = 5;
        AddBox(mesh_, Look("frame", INK), {0, y, z + 0.06f}, {radius * 1.3f, radius * 0.95f, 0.02f});
        const char* const node = "coolingfan_1";
        Matrix4 place;
        place.SetTranslation({0, y, z});
        mesh_.SetPlace(node, place);
        AddTube(mesh_, Look(node, METAL), {0, 0, -0.03f}, {0, 0, 0.01f}, 0.035f, 8);
        for (int blade = 0; blade < kBlades; ++blade)
        {
            Matrix4 turn, tilt, out;
            MatrixRotationY(tilt, 0.5f);
            out.SetTranslation({0, radius * 0.5f, 0});
            MatrixRotationZ(turn, 2 * kPi * static_cast<float>(blade) / kBlades);
            AddTurnedBox(mesh_, Look(node, SEAT), {radius * 0.18f, radius * 0.42f, 0.004f},
                         tilt * out * turn);
        }
    }

    // A nitro bottle across the boot.
    void AddNitro()
    {
        constexpr float kRadius = 0.09f, kHalf = 0.22f;
        const float y = shape_.sill + 0.07f + kRadius, z = FloorEnd() + kRadius;
        AddTube(mesh_, Look("nitro", BLUE), {-kHalf, y, z}, {kHalf, y, z}, kRadius, 12);
        AddEllipsoid(mesh_, Look("nitro", BLUE), {kHalf, y, z}, {0.06f, kRadius, kRadius});
        AddTube(mesh_, Look("nitro", METAL), {kHalf, y, z}, {kHalf + 0.1f, y, z}, 0.025f, 8);
    }

    // A solid axle with its drive shaft. Both move up and down with the wheels.
    void AddRearAxle()
    {
        const float half = TrackHalf(design_, false), height = shape_.WheelHeightAt(-shape_.axle);
        const float low = shape_.sill - height; // below the floor
        Matrix4 place;
        place.SetTranslation({0, height, -shape_.axle});
        mesh_.SetPlace("susp_rear", place);
        AddTube(mesh_, Look("susp_rear", IRON), {-half, low, 0}, {half, low, 0}, 0.035f, 8);
        AddEllipsoid(mesh_, Look("susp_rear", METAL), {0, low, 0}, {0.12f, 0.08f, 0.12f});

        // Its own x axis points forward to its joint.
        const float front = shape_.cowl;
        Matrix4 shaft;
        shaft.SetRow(0, {0, 0, 1});
        shaft.SetRow(2, {-1, 0, 0});
        shaft.SetTranslation({0, height, front});
        mesh_.SetPlace("driveshaft", shaft);
        const SolidLook steel = Look("driveshaft", METAL, CarMaterial::Suspension);
        AddTube(mesh_, steel, {-(front + shape_.axle), low, 0}, {0, low, 0}, 0.03f, 8);
    }

    // Hub, spring and, at the front, a control arm.
    void AddWheelCarrier(const CarWheel& wheel)
    {
        const float side = wheel.isRight ? 1.0f : -1.0f, z = wheel.isFront ? shape_.axle : -shape_.axle;
        const float height = shape_.WheelHeightAt(z), outer = TrackHalf(design_, wheel.isFront);
        const float inner = WheelsInside(wheel.isFront);
        const auto name = [&wheel](const char* beginning) { return std::string(beginning) + wheel.name; };

        Matrix4 place;
        place.SetTranslation({side * outer, height, z});
        mesh_.SetPlace(name("wheelhub_"), place);
        AddTube(mesh_, Look(name("wheelhub_"), METAL), {side * (inner - outer), 0, 0}, {}, 0.11f, 12);

        constexpr float kSpring = 0.32f;
        place.SetTranslation({side * (inner - 0.03f), height + kSpring, z});
        mesh_.SetPlace(name("shock_"), place);
        const SolidLook red = Look(name("shock_"), RED, CarMaterial::Suspension);
        AddTube(mesh_, red, {0, -kSpring, 0}, {}, 0.02f, 6);
        for (const float share : {0.3f, 0.45f, 0.6f, 0.75f, 0.9f}) // the coils
            AddTube(mesh_, red, {0, -kSpring * share, 0}, {0, 0.025f - kSpring * share, 0}, 0.05f, 8);

        if (!wheel.isFront)
            return;
        // Jointed at its origin, it extends backwards along its own x axis.
        const float held = inner * 0.45f;
        Matrix4 arm;
        if (wheel.isRight)
            MatrixRotationY(arm, kPi);
        arm.SetTranslation({side * held, height - 0.06f, z});
        mesh_.SetPlace(name("susp_"), arm);
        const SolidLook iron = Look(name("susp_"), IRON, CarMaterial::Suspension);
        for (const float foot : {-0.16f, 0.16f})
            AddTube(mesh_, iron, {0, 0, foot}, {held - outer, 0, 0}, 0.022f, 6);
    }

    float FloorEnd() const { return shape_.rear.z + 0.62f; }
    // Half the free width between the wheels.
    float WheelsInside(bool isFront) const
    {
        return TrackHalf(design_, isFront) - design_.TyreOf(isFront).width / 2 - 0.05f;
    }

    const CarDesign& design_;
    const CarShape& shape_;
    CarMesh& mesh_;
};
} // namespace

void AddMachinery(const CarDesign& design, CarMesh& mesh)
{
    Mechanic(design, mesh).AddAll();
}
