#pragma once

#include <cstdint>

// Indices in the shader list (data/shader/shaderlib_pro.ini) that code refers to.
enum ShaderNumber : uint32_t
{
    SHADER_SCENERY = 0,
    SHADER_GROUND = 1,
    SHADER_GROUND_2 = 2,
    SHADER_OBJECT = 3, // beside the track
    SHADER_OBJECT_2 = 4,
    SHADER_PAINT = 5, // this and the next ones are for cars
    SHADER_WINDOW = 6,
    SHADER_PART = 7,
    SHADER_CUTOUT = 9, // grilles: holes with hard edges
    SHADER_LAMP = 10,
    SHADER_WIPER = 12,
    SHADER_SHADOW_CASTER = 13,
    SHADER_BROKEN_LAMP = 14,
    SHADER_PICTURE = 15, // sprites, texts, and materials that name no shader
    SHADER_COLOUR = 16,  // only vertex colours: rectangles and lines
    SHADER_GROUND_SHADOW = 17,
    SHADER_PLANTS = 18,
    SHADER_TREE = 19,
    SHADER_DRIVER = 20,
    SHADER_PARTICLES = 22,
    SHADER_LENS_FLARE = 23,
    SHADER_SUN_VISIBILITY = 24,
    SHADER_WATER = 25,
    SHADER_BROKEN_WINDOW = 32,
    SHADER_DRIVER_SHADOW = 33,
    SHADER_SHINY_SCENERY = 34,
    SHADER_SHINY_OBJECT = 35,
    SHADER_SHINY_SCENERY_2 = 36,
    SHADER_GHOST_PART = 37,
    SHADER_GHOST_PAINT = 38,
    SHADER_SCENERY_WITH_HOLES = 39,
    SHADER_OBJECT_WITH_HOLES = 40,
    SHADER_MINIMAP = 41,
    SHADER_OCCLUDER = 42, // from here on: what hides the sun
    SHADER_OCCLUDER_MODEL = 43,
    SHADER_OCCLUDER_LEAVES = 47,
};

// How a drawn pixel is combined with the one already there. For `Material::blendMode`.
enum BlendMode : uint32_t
{
    BLEND_OFF = 0,
    BLEND_ALPHA = 1,
    BLEND_ADD = 2,
    BLEND_ADD_ALPHA = 3,  // adds colour * alpha
    BLEND_KEEP_ALPHA = 4, // multiplies what is there by the new alpha
    BLEND_MULTIPLY = 5,
    BLEND_DARKEN = 6, // multiplies what is there by 1 - alpha
    BLEND_PREMULTIPLIED = 7,
    BLEND_BEHIND = 8, // BLEND_ALPHA with inverted alpha
    BLEND_ADD_AND_KEEP = 9,
};

// The render queue's buckets. The shader list assigns them to materials.
enum RenderBucket : int
{
    BUCKET_SCENERY = 0,
    BUCKET_OBJECTS = 1,
    BUCKET_CARS = 2,
    BUCKET_GROUND = 3,
    BUCKET_SHADOWS = 4,
    BUCKET_ON_GROUND = 5,
    BUCKET_CUTOUTS = 6, // leaves and fences
    BUCKET_BLENDED = 7,
    BUCKET_CAR_GLASS = 8,
    BUCKET_LAST = 9,
    // Not for materials. Those of trees are pairs, one for each size of tree.
    BUCKET_TREE_BASES = 10,
    BUCKET_TREE_SURFACES = 11,
    BUCKET_TREE_ELEMENTS = 13,
    BUCKET_TREE_BILLBOARDS = 15,
    BUCKET_SKINNED = 17,
    BUCKET_BLENDED_ON_GROUND = 18,
    BUCKET_CUTOUTS_ON_GROUND = 19,
    BUCKET_COUNT = 20,
};
