#pragma once

#include "shapes/car_design.h"

// One file for each class of the career.
std::vector<CarDesign> BeginnerCars();
std::vector<CarDesign> AmateurCars();
std::vector<CarDesign> ProfessionalCars();
std::vector<CarDesign> WonCars(); // these must be won or unlocked

// All of them, in the order of their folder numbers.
const std::vector<CarDesign>& CarDesigns();
