#pragma once

#include "shapes/car_design.h"

// A file for each class of the career.
std::vector<CarDesign> BeginnerCars();
std::vector<CarDesign> AmateurCars();
std::vector<CarDesign> ProfessionalCars();
std::vector<CarDesign> WonCars(); // nobody has them from the start

// All of them, in the order of their folders' numbers.
const std::vector<CarDesign>& CarDesigns();
