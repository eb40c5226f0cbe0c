#pragma once

#include <cstdint>

// The places of the shader list (data/shader/shaderlib_pro.ini) that code asks for.
enum ShaderNumber : uint32_t
{
    SHADER_SCENERY = 0,
    SHADER_GROUND = 1,
    SHADER_GROUND_2 = 2,
    SHADER_OBJECT = 3, // beside the road
    SHADER_OBJECT_2 = 4,
    SHADER_PAINT = 5, // of cars, as the next ones
    SHADER_WINDOW = 6,
    SHADER_PART = 7,
    SHADER_CUTOUT = 9, // grilles: holes with hard edges
    SHADER_LAMP = 10,
    SHADER_SHADOW_CASTER = 13,
    SHADER_BROKEN_LAMP = 14,
    SHADER_PICTURE = 15, // sprites, texts, and materials that name none
    SHADER_COLOUR = 16,  // vertex colours alone: rectangles and lines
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
    SHADER_GHOST_PAINT = 38,
    SHADER_SCENERY_WITH_HOLES = 39,
    SHADER_OBJECT_WITH_HOLES = 40,
    SHADER_MINIMAP = 41,
    SHADER_OCCLUDER = 42, // what hides the sun, from here on
    SHADER_OCCLUDER_MODEL = 43,
    SHADER_OCCLUDER_LEAVES = 47,
};

// How a drawn pixel meets the one that is there. `Material::blendMode` holds one.
enum BlendMode : uint32_t
{
    BLEND_OFF = 0,
    BLEND_ALPHA = 1,
    BLEND_ADD = 2,
    BLEND_ADD_ALPHA = 3,  // its colour times its alpha
    BLEND_KEEP_ALPHA = 4, // what is there times the new alpha
    BLEND_MULTIPLY = 5,
    BLEND_DARKEN = 6, // by the alpha
    BLEND_PREMULTIPLIED = 7,
    BLEND_BEHIND = 8, // as BLEND_ALPHA with the alpha turned round
    BLEND_ADD_AND_KEEP = 9,
};

// The render queue's buckets, which a material's shader chooses in the shader list.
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
    // No material names these. Those of trees are pairs, one for each class of tree.
    BUCKET_TREE_BASES = 10,
    BUCKET_TREE_SURFACES = 11,
    BUCKET_TREE_ELEMENTS = 13,
    BUCKET_TREE_BILLBOARDS = 15,
    BUCKET_SKINNED = 17,
    BUCKET_BLENDED_ON_GROUND = 18,
    BUCKET_CUTOUTS_ON_GROUND = 19,
    BUCKET_COUNT = 20,
};
