#include "places/places.h"
#include "shapes/fair.h"
#include "shapes/stalls.h"

// The waterside half of the stunt fair.
Stage CloudNine()
{
    using Floor = Lane::Floor;
    constexpr float kPoolBed = -9; // 6 m of water, under a road at 3 m
    return MakeFair({.folder = "data/Tracks/Stunt/Stunt1/A/",
                     .edge = -200,
                     .land = 2,
                     .side = 816,
                     .lanes = {{0, -315, 3, Floor{Ground::Ice, -1.5f, 20, 200}, stalls::Curling},
                               {1, -225, 3, Floor{Ground::Straw, -1, 26, 170}, stalls::Bullseye},
                               {2, -135, 3, Floor{}, stalls::HighJump},
                               {3, -45, 3, Floor{Ground::Earth, kPoolBed, 20, 390}, stalls::StoneSkipping, 0},
                               {4, 45, 8, Floor{Ground::Earth, kPoolBed - 5, 20, 150}, stalls::RingOfFire, 0},
                               {5, 135, 3, Floor{}, stalls::Darts},
                               {6, 225, 13, Floor{Ground::Grass, -1, 14, 215}, stalls::Breakdown},
                               {7, 315, 3, Floor{}, stalls::RoyalFlush}},
                     .hasWater = true,
                     .sights = {{kFairWheel, {90, 40}},
                                {kTent, {-270, -296}},
                                {kCarousel, {-180, -300}},
                                {kTent, {-90, -296}},
                                {kRubberDuck, {-90, 70}, 0, 1.6f},
                                {kUmbrella, {0, -280}},
                                {kTent, {90, -300}},
                                {kCarousel, {180, -296}},
                                {kRocket, {270, -60}},
                                {kTent, {270, -300}}},
                     .balloons = {{-200, 74, 130}, {10, 96, 260}, {290, 60, 120}},
                     .seed = 121});
}
