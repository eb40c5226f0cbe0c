/*
 * Registers the crash data format, with a function that writes a valid sample and one that reads
 * bytes against a small model. The sample has parts named body, nobody and door_l, while the model
 * has nodes for body and door_l only. If a body results from reading, it is deformed, measured and
 * restored, which puts the loaded data to use.
 */
#include "formats/format.h"

#include "render/model.h"
#include "script/script_state.h"
#include "support/counting_device.h"
#include "vehicle/crash_group.h"
#include "writers/crash_writer.h"
#include "writers/model_writer.h"

namespace
{
// The second assignment makes door_l the same Lua table as body, so both panels share their
// settings.
constexpr char kPanels[] =
    "body = { CrashMomentum = { 1, 12 }, CrashVolume = { 0.5, 1.2 }, CrashNominal = 60 }\n"
    "door_l = body";

// The vertices are used as raw bytes, so the members must keep the layout of
// ModelVertex::PositionNormalTexture.
struct Vertex
{
    Vector3 position, normal;
    Vector2 texture;
};
const std::vector<Vertex> kCorners = {{}, {{0, 1, 0}, {}, {}}, {{1, 0, 0}, {}, {}}};

const FormatRegistration crashData({
    "crash data",
    []
    {
        CrashSource::Surface metal;
        const ByteView bytes = std::as_bytes(std::span(kCorners));
        metal.vertices.assign(bytes.begin(), bytes.end());
        for (const Vertex& corner : kCorners)
            metal.points.push_back({corner.position, {0.2f, 0, 0}, {0, 0, 1}, {0, 1, 0}});
        return WriteCrashData({{{"body", {metal}}, {"nobody", {metal}}, {"door_l", {metal, metal}}}});
    },
    [](ByteView bytes)
    {
        CountingDevice device;
        Material material;
        ModelSource source;
        source.materials = {{.name = "paint"}};
        source.surfaces = {
            ModelSource::Triangles(0, ModelVertex::PositionNormalTexture, kCorners, {0, 1, 2}),
            ModelSource::Triangles(0, ModelVertex::PositionNormalTexture, kCorners, {0, 1, 2}),
            ModelSource::Triangles(0, ModelVertex::PositionNormalTexture, kCorners, {0, 1, 2})};
        // The surfaces match the sample in number: one for body and two for door_l.
        source.nodes = {{"body", {}, {{0}}}, {"door_l", {}, {{1, 2}}}};
        const Model model(WriteModel(source), "car.kgm",
                          [&](const MaterialDescription&) { return &material; });
        ScriptState panels;
        panels.LoadBuffer(kPanels, "panels");
        // Runs the loaded chunk; the globals body and door_l exist only after this, and the groups
        // read them below.
        lua_call(panels.Interpreter(), 0, 0);

        CrashGroups groups;
        groups.Read(bytes, "damaged.dat", panels, model.nodes[0], {&model.nodes[1]}, 1000.0f);
        if (!groups.Body())
            return;
        // Whatever was read can be dented, measured and repaired.
        const ContactArray blow{{.position = {0.1f, 0.1f, 0}, .normal = {0, 0, 1}, .impulse = 9000.0f}};
        groups.Body()->Deform(blow);
        groups.Body()->GetBounds();
        groups.Body()->Restore();
    },
});
} // namespace
