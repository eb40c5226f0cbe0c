#include "shapes/stage.h"

#include "shapes/arena.h"
#include "shapes/circuit.h"
#include "shapes/meadow.h"

const std::vector<Stage>& Stages()
{
    static const std::vector<Stage> stages = {
        MakeCircuit({.folder = "data/Tracks/Forest/Forest1/A/", // Pine Hollow
                     .points = {{-120, 0, -130},
                                {-40, 0, -132},
                                {50, 0.5f, -130},
                                {130, 1.5f, -112},
                                {172, 3.5f, -52},
                                {150, 5.5f, 10},
                                {96, 7, 34},
                                {62, 7.5f, 78},
                                {84, 6.5f, 132},
                                {50, 5, 172},
                                {-20, 4, 166},
                                {-70, 4.5f, 120},
                                {-88, 6.5f, 60},
                                {-140, 4, 24},
                                {-188, 1.5f, -20},
                                {-186, 0.5f, -88}},
                     .seed = 101}),
        MakeArena({.folder = "data/Tracks/Arena/Arena1/A/", .seed = 111}), // The Soup Bowl
        MakeMeadow("data/Tracks/Stunt/Stunt1/A/", 121),                    // Cloud Nine
    };
    return stages;
}
