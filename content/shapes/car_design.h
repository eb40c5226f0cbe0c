#pragma once

#include "shapes/car_shape.h"

#include <string>
#include <vector>

// Something that lies on the metal, told as seen from the side that it lies on.
struct CarRelief
{
    enum Kind
    {
        Lamp,    // glass in a ring of chrome
        Grille,  // dark, with bars
        Intake,  // a dark hole with an edge
        Bulge,   // painted like the car
        Plate,   // of one colour
        Reverse, // a lamp that is lit in reverse
    };
    Kind kind = Lamp;
    Vector2 middle;          // x and y at the ends, z and y on the sides, x and z on top
    Vector2 half;            // of its size
    float roundness = 0.25f; // 1 is a circle, 0 almost a rectangle
    int bars = 0;
    float height = 0.012f; // above the metal
    int colour = 4;        // of common.tga: 4 is chrome, 1 black plastic
    bool isSingle = false; // else there is another one on the other side of the car
};

struct CarWing
{
    float z = 0.0f, height = 0.0f; // of its middle, above the boot
    float chord = 0.0f, span = 0.0f;
    float tilt = 8.0f; // degrees
};

// The look of the stripes that a car wears in its drivers' colours.
enum class CarStripes
{
    None,
    Twin,   // two along the car
    Offset, // one on the driver's side
    Sides,  // a band from lamp to lamp
    Tail,   // around the boot
    Checks, // squares along the sills
};

// All that makes one car.
struct CarDesign
{
    const char* name;
    int number; // of its folder
    CarShape shape;
    struct Tyre
    {
        float radius, width;
    };
    Tyre frontTyre, rearTyre;
    Vector3 driver; // where he sits: DriverLoc
    std::vector<CarRelief> front = {}, rear = {}, sides = {}, top = {};
    CarWing wing = {}; // none without a chord
    float exhaust = -0.4f;
    bool isTowTruck = false;
    CarStripes stripes;
    int raceNumber;

    const Tyre& TyreOf(bool isFront) const { return isFront ? frontTyre : rearTyre; }
};

const std::vector<CarDesign>& CarDesigns();
