#include "formats/format.h"

#include "render/model.h"
#include "render/skeletal_animation.h"
#include "support/counting_device.h"
#include "writers/animation_writer.h"
#include "writers/model_writer.h"

namespace
{
const FormatRegistration model({
    "model",
    []
    {
        struct Vertex
        {
            Vector3 position, normal;
            Vector2 texture;
        };
        const std::vector<Vertex> corners = {{}, {{0, 1, 0}, {}, {}}, {{1, 0, 0}, {}, {}}};
        ModelSource source;
        source.materials = {{.name = "paint"}, {.name = "glass", .blendMode = 1}};
        for (const uint32_t material : {0, 1})
            source.surfaces.push_back(
                ModelSource::Triangles(material, ModelVertex::PositionNormalTexture, corners, {0, 1, 2}));
        source.surfaces[1].staysInMemory = true;
        source.nodes = {{"body", {}, {{0, 1}, {0}}}, {"door", {}, {{1}}}};
        source.dummies = {{"exhaust", {}}};
        return WriteModel(source);
    },
    [](ByteView bytes)
    {
        CountingDevice device;
        Material material;
        const Model model(bytes, "damaged.kgm", [&](const MaterialDescription&) { return &material; });
        // Changing a shape reads everything that is kept in memory.
        for (const Surface& surface : model.surfaces)
            if (surface.vertexData)
                Bytes(surface.stride * surface.vertexCount)
                    .assign(static_cast<const std::byte*>(surface.vertexData),
                            static_cast<const std::byte*>(surface.vertexData) +
                                surface.stride * surface.vertexCount);
    },
});

const FormatRegistration animation({
    "skeletal animation",
    []
    {
        AnimationSource source{.end = 80, .frameCount = 3, .bones = {{}, {.parent = 0}}};
        for (AnimationSource::Bone& bone : source.bones)
            bone.keys = {{0, {}, {}}, {40, {}, {}}, {80, {}, {}}};
        return WriteAnimation(source);
    },
    [](ByteView bytes)
    {
        const SkeletalAnimation animation(bytes, "damaged.ksa");
        std::vector<Matrix4> matrices(animation.BoneCount());
        for (const auto mode : {SkeletalAnimation::FROM_START_TO_END, SkeletalAnimation::FRAME_COUNTS})
            for (const float t : {0.0f, 0.7f, 1.0f})
                animation.Sample(mode, Matrix4(), t, matrices);
    },
});
} // namespace
