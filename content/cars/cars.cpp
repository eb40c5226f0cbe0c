#include "cars/cars.h"

#include <algorithm>

static std::vector<CarDesign> MakeDesigns()
{
    std::vector<CarDesign> designs;
    for (const auto& carsOfClass : {BeginnerCars(), AmateurCars(), ProfessionalCars(), WonCars()})
        designs.insert(designs.end(), carsOfClass.begin(), carsOfClass.end());
    std::ranges::sort(designs, {}, &CarDesign::number);
    return designs;
}

const std::vector<CarDesign>& CarDesigns()
{
    static const std::vector<CarDesign> designs = MakeDesigns();
    return designs;
}
