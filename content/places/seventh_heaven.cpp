#include "places/places.h"
#include "shapes/fair.h"
#include "shapes/stalls.h"

// The other half of the stunt fair, on dry land and high above it.
Stage SeventhHeaven()
{
    using Floor = Lane::Floor;
    constexpr float kTower = 62; // above ground: the floor of the court, and the end of the ski jump
    return MakeFair({.folder = "data/Tracks/Stunt/Stunt2/A/",
                     .edge = -150,
                     .land = 1,
                     .side = 960,
                     .lanes = {{8,
                                -330,
                                kTower,
                                Floor{Ground::Snow, -1.5f, 40, 320},
                                stalls::SkiJump,
                                0,
                                {{-202, 59.6f},
                                 {-176, 59.6f},
                                 {-170, 58.9f},
                                 {-164, 57},
                                 // Gently, or cars hit the road with their floor.
                                 {-60, 12.45f},
                                 {-50, 8.45f},
                                 {-40, 5.15f},
                                 {-30, 2.65f},
                                 {-20, 1},
                                 {-10, 0.2f},
                                 {0, 0}},
                                true},
                               {9, -230, 2, Floor{}, stalls::FieldGoal},
                               {10, -150, 2, Floor{Ground::Parquet, -1.5f, 12, 110}, stalls::Bowling},
                               {11,
                                -60,
                                kTower + 2,
                                Floor{Ground::Parquet, -2, 20, 116},
                                stalls::Basketball,
                                0,
                                {{-124, 0}, {0, 0}},
                                true},
                               {12, 190, 2, Floor{Ground::Grass, -1, 14, 60}, stalls::Baseball},
                               {13, 30, 2, Floor{}, stalls::Soccer}},
                     .sights = {{kFairWheel, {112, 40}},
                                {kPins, {-190, 20}},
                                {kRocket, {-105, 40}},
                                {kTent, {-190, -246}},
                                {kCarousel, {-105, -240}},
                                {kTent, {-15, -246}},
                                {kTent, {70, -20}}},
                     .balloons = {{-200, 90, 60}, {20, 104, 160}, {240, 70, 60}},
                     .seed = 161});
}
