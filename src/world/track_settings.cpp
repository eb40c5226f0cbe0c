// Loads a track's settings from the database and the stage's scripts.
#include "app/loading_progress.h"
#include "core/property_db.h"
#include "render/texture_manager.h"
#include "world/track.h"

namespace
{
constexpr const char* kSurfaces = "data/global/dynamics/surfaces.ked";
constexpr const char* kTireDynamics = "Data.Physics.TireDynamics";

Texture* TrackTexture(const char* name)
{
    return GetTextureManager()->GetTexture(TEXTURES_TRACK, name, 0);
}
} // namespace

void Track::LoadSettings(const StageTable& table, int weatherNumber, LoadingProgress* progress, float share,
                         bool hasSunFlare)
{
    LoadSurfaces(kSurfaces, kTireDynamics, physicsSurfaces, surfaces);
    // The parts are 0.3 here, 0.5 for the look and 0.2 at the end, which together make up the
    // whole share.
    if (progress)
        progress->Advance(share * 0.3f);

    PropertyDb& root = *PropertyDb::GetRoot();
    PropertyDb& trackTable = *root.GetTable(table.TrackName());
    PropertyDb& stageTable = *root.GetTable(table.StageName());
    // The stage's own value wins; a stage without one relies on its track to have it.
    maxVisibility =
        (stageTable.HasProperty("MaxVisibility") ? stageTable : trackTable).GetFloat("MaxVisibility");
    // A track that doesn't mention water has none; the check comes first so that the value is read
    // only if it exists.
    hasWater = trackTable.HasProperty("WaterPlane") && trackTable.GetBool("WaterPlane");
    PropertyDb& weatherTable = *root.GetTable(table.WeatherName(weatherNumber));
    defaultEAX = weatherTable.HasProperty("DefaultEAX") ? weatherTable.GetInt("DefaultEAX") : 0;

    // Must come before MakeMaterials, which needs the texture search folders set in there and the
    // cube map for water.
    LoadLook(table, weatherNumber, progress, share * 0.5f, hasSunFlare);
    effectMap.Load(stagePath + "data");
    MakeMaterials();
    if (progress)
        progress->Advance(share * 0.2f);
}

void Track::MakeMaterials()
{
    skidMaterial.textures[0] = TrackTexture("skidmark1.tga");
    skidMaterial.blendMode = BLEND_ALPHA;
    // A low limit compared with the 128 for cutouts in MakeMaterial: it drops only the faintest
    // pixels and leaves soft edges to blending.
    skidMaterial.alphaReference = 4;
    skidMaterial.flags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE;
    skidMaterial.UseShader(SHADER_PICTURE);
    particleMaterial.textures[0] = TrackTexture("data/global/particles/particles.tga");
    wireMaterial.textures[0] = TrackTexture("powerline_alpha.tga");
    wireMaterial.blendMode = BLEND_ALPHA;
    wireMaterial.alphaReference = 4;
    wireMaterial.flags = MATERIAL_ALPHA_TEST | MATERIAL_NO_DEPTH_WRITE | MATERIAL_TWO_SIDED;
    waterMaterial.name = "WorldWater";
    waterMaterial.textures[0] = waterMaterial.textures[1] =
        TrackTexture("data/global/water/water_normal.tga");
    // The third cube map holds the look of water from each direction. It depends on the weather,
    // so this material has to be made again after another look is loaded.
    waterMaterial.textures[2] = waterMaterial.textures[3] = cubeMaps[2].get();
    waterMaterial.colour1 = {};
    waterMaterial.blendMode = BLEND_PREMULTIPLIED;
    waterMaterial.flags = MATERIAL_NO_DEPTH_WRITE;
    waterMaterial.UseShader(SHADER_WATER);
}
