// Loads a stage's light, geometry, plants and trees for culling.
#include "app/loading_progress.h"
#include "core/file.h"
#include "core/path_name.h"
#include "render/render_device.h"
#include "render/texture_manager.h"
#include "script/script_state.h"
#include "world/dynamic_object_set.h"
#include "world/ground_light.h"
#include "world/track.h"

namespace
{
// The bit of a stage within its track, from the last letter of its path.
uint32_t VariantOf(const std::string& stagePath)
{
    // The path ends with a slash, so the letter is the last but one character: ".../Forest1/B/"
    // gives B and thus 0x4000. Other letters, and paths that are too short, count as A.
    const char letter = stagePath.size() < 2 ? 'A' : stagePath[stagePath.size() - 2];
    return letter == 'B' || letter == 'b' ? 0x4000 : letter == 'C' || letter == 'c' ? 0x8000 : 0x2000;
}

std::vector<uint32_t> ReadColours(const std::string& path)
{
    // Stages without this file get an empty list, which the geometry reader accepts.
    if (!KCORE::File::Exists(path))
        return {};
    const Bytes bytes = KCORE::File::ReadAll(path);
    // The division rounds down, so an incomplete colour at the end is left out: 10 bytes give 2
    // colours.
    return ByteReader(bytes, path).ReadArray<uint32_t>(bytes.size() / sizeof(uint32_t), "colours");
}

std::array<float, 3> ReadLodDistances()
{
    ScriptState script;
    script.RunFile("data/settings/lods.ini");
    const Vector4 ranges = script.GetGlobalVector4("FadeInDynamicRanges");
    // The fourth component of the script's vector is not used.
    return {ranges.x, ranges.y, ranges.z};
}
} // namespace

void Track::LoadStageData(LoadingProgress* progress, float share)
{
    const auto advance = [&](float part)
    {
        if (progress)
            progress->Advance(share * part);
    };
    // Start fetching the largest file, which is read last.
    const std::string path = stagePath + "geometry/track_geom.w32";
    KCORE::File::HintNextFile(path);
    // Files count weathers from 1. The index is set by LoadLook, which therefore has to run before
    // this.
    const std::string weather = std::to_string(weatherIndex + 1);
    const std::string light = stagePath + "lighting/shadowmap_w" + weather + ".dat";
    if (KCORE::File::Exists(light))
        groundLightMap = ReadGroundLightMap(light);
    advance(0.15f);
    const std::string tree = stagePath + "geometry/track_bvh.gen";
    // Has to be filled before the geometry is read, since that binds the fixed objects to the
    // leaves of this tree.
    scene.staticTree.Read(KCORE::File::ReadAll(tree), tree);
    advance(0.1f);
    scene.visibility.Load(stagePath + "geometry/track_spvs.gen");
    advance(0.15f);

    TrackGeometry::Source source;
    // This callback and the one for progress refer to local variables, so they must not be called
    // after this method returns.
    source.makeMaterial = [&](const MaterialDescription& description)
    {
        // Adds nothing to the progress, but still calls it once for each material during the long
        // read.
        advance(0.0f);
        return MakeMaterial(description);
    };
    source.variant = VariantOf(stagePath);
    source.lodDistances = ReadLodDistances();
    source.colours = ReadColours(stagePath + "lighting/vertexcolors_w" + weather + ".w32");
    // The geometry's parts are scaled to the 0.6 that the steps above leave over: a part of 0.2
    // becomes 0.12 of the share. The two calls here use 0.4 of it, which leaves 0.6 for the reader
    // to report.
    source.advance = [&](float part) { advance(0.6f * part); };
    source.advance(0.2f);
    geometry.Read(KCORE::File::ReadAll(path), path, source, scene.staticTree);
    dynamicObjects = std::make_unique<DynamicObjectSet>(geometry, "data/global/dynamics/dynamic_objects.ked");
    source.advance(0.2f);
}

void Track::LoadPlants()
{
    const auto read = [](const std::string& path, auto use) { use(KCORE::File::ReadAll(path), path); };
    Material& material = plantDatabase.material;
    material.textures[0] = GetTextureManager()->GetTexture(TEXTURES_TRACK, "plants.tga", 0);
    material.blendMode = BLEND_ALPHA;
    material.flags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE | MATERIAL_TWO_SIDED;
    material.UseShader(SHADER_PLANTS);
    // The tree comes first because the database is read with its number of clusters.
    read(stagePath + "geometry/plant_vdb.gen",
         [this](const Bytes& bytes, const std::string& path) { scene.plantTree.Read(bytes, path); });
    read(stagePath + "geometry/plant_geom.w32", [this](const Bytes& bytes, const std::string& path)
         { plantDatabase.Read(bytes, path, scene.plantTree.ClusterCount()); });
    read(stagePath + "lighting/plantcolors_w" + std::to_string(weatherIndex + 1) + ".w32",
         [this](const Bytes& bytes, const std::string& path) { plantDatabase.ReadColours(bytes, path); });
}

Material* Track::MakeMaterial(const MaterialDescription& description)
{
    // The caller gets a pointer into this container and the geometry keeps such pointers, so
    // adding materials must not move the earlier ones.
    Material& material = materials_.emplace_back();
    const auto texture = [](const std::string& name)
    { return name.empty() ? nullptr : GetTextureManager()->GetTexture(TEXTURES_TRACK, name, 0); };
    const std::string &baseTexture = description.textures[0], &litTexture = description.textures[1];

    material.name = description.name;
    material.blendMode = description.blendMode;
    material.flags = description.flags;
    material.transparentLayer = description.transparentLayer;
    material.colour2 = description.colour2;
    material.colour4 = {};
    material.power = description.power;
    if (material.blendMode != BLEND_OFF)
    {
        // Leaves and fences are cut out instead of blended, so that they write depth.
        constexpr uint32_t kHardEdges = 0x4000;
        // A blended material with this bit ends up unblended, tested against 128 and writing
        // depth. Without the bit it keeps its blend mode, and both kinds get the alpha test.
        if ((material.flags & kHardEdges) != 0)
        {
            material.blendMode = BLEND_OFF;
            material.alphaReference = 128;
            material.flags &= ~MATERIAL_NO_DEPTH_WRITE;
        }
        material.flags |= MATERIAL_ALPHA_TEST;
    }
    // Comes before UseReflection, which decides by the shader.
    material.UseShader(description.shaderIndex);

    // Either sign is enough: the flag or a lit texture. The light map of the current weather then
    // takes the first slot and the lit texture the second, so the base texture is not used.
    // Returning early also keeps UseReflection from replacing the second slot.
    if (description.isLightMapped || !litTexture.empty())
    {
        material.textures[0] =
            texture(stagePath + "lighting/lightmap1_w" + std::to_string(weatherIndex + 1) + ".tga");
        material.textures[1] = texture(litTexture);
        material.bucket = GetRenderDevice()->OLayer(description.shaderIndex);
        return &material;
    }
    material.textures[0] = texture(baseTexture);
    material.colour1 = {};
    // Shows the device's first post target in place of the base texture, which stays if there is
    // no such target.
    if (description.name.starts_with("screenmaterial"))
        if (Texture* screen = GetRenderDevice()->GetPostTarget(0))
            material.textures[0] = screen;
    UseReflection(material);
    if (EqualsIgnoringCase(baseTexture, "alpha_traffic_line.tga"))
    {
        material.bucket = BUCKET_ON_GROUND;
        // Set down here because the branch for hard edges above may have cleared this flag.
        material.flags |= MATERIAL_NO_DEPTH_WRITE;
    }
    if (EqualsIgnoringCase(baseTexture, "alpha_forestwall.tga"))
        material.bucket = BUCKET_CUTOUTS_ON_GROUND;
    return &material;
}

// Shiny materials have a reflection in their second texture.
void Track::UseReflection(Material& material) const
{
    const uint32_t shader = material.shaderIndex;
    const bool isLit = shader == SHADER_OBJECT || shader == SHADER_OBJECT_2;
    // A range check, so it relies on the order of the shader constants: those between the two ends
    // count as shiny as well.
    const bool isShiny = shader >= SHADER_SHINY_SCENERY && shader <= SHADER_SHINY_SCENERY_2;
    if (!isLit && !isShiny)
        return;
    // Lit objects take the map of sunlight from each direction, shiny scenery the one with the
    // sky's colours.
    material.textures[1] = cubeMaps[isLit ? 1 : 0].get();
    material.flags |= MATERIAL_CLAMP_U1 | MATERIAL_CLAMP_V1;
}
